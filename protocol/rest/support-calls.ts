import * as v from "valibot";
import { signedIn } from "./call.ts";

/** A question to whoever runs the platform. Its lines end with `lineBreak`. */
const supportMessage = v.object({
  queryText: v.pipe(
    v.string(),
    v.trim(),
    v.nonEmpty("Write your question first"),
    v.maxLength(10_000, "Use at most 10,000 characters"),
  ),
});
export interface SupportMessage extends v.InferOutput<typeof supportMessage> {}

export const lineBreak = "<br>";

export const supportCalls = {
  submitSupportMessage: signedIn("POST /support/createSupport", { support: supportMessage }, {}, { once: true }),
};
