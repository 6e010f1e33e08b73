import { request } from "./message.ts";

export const webinar = {
  requests: {
    /** For everyone. */
    endWebinarEvent: request(),
  },
  notifications: {},
  snapshot: {},
};
