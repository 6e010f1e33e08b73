import * as v from "valibot";
import { signedIn } from "./call.ts";

export const mail = v.object({
  id: v.number(),
  sentAt: v.number(),
  from: v.string(),
  subject: v.string(),
  /** Markup that people wrote parts of: clean it before showing it. Links into the page begin with "/". */
  html: v.string(),
});
export interface Mail extends v.InferOutput<typeof mail> {}

export const outboxCalls = {
  /** Mails to the address of the signed-in user, latest first. */
  getMails: signedIn(
    "POST /outbox/getMails",
    {},
    {
      mails: v.array(mail),
      /** A mail server takes them: they are in the user's own mail program. */
      areSent: v.boolean(),
    },
  ),
};
