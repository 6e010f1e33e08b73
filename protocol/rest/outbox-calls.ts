import * as v from "valibot";
import { signedIn } from "./call.ts";

export const mail = v.object({
  id: v.number(),
  sentAt: v.number(),
  from: v.string(),
  subject: v.string(),
  /** Markup with parts that people wrote: clean it before showing it. Links into the page begin with "/". */
  html: v.string(),
});
export interface Mail extends v.InferOutput<typeof mail> {}

export const outboxCalls = {
  /** Mails to the signed-in user's address, the latest first. */
  getMails: signedIn(
    "POST /outbox/getMails",
    {},
    {
      mails: v.array(mail),
      /** Whether a mail server takes them: then they are in the user's own mail program. */
      areSent: v.boolean(),
    },
  ),
};
