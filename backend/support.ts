/*
 * Turns a question into a mail to the configured contact. It first makes sure that there is a
 * contact, then counts the attempt, and only then builds and sends the mail, so a platform without
 * a contact uses up nobody's questions.
 */
import { escapeMarkup } from "../protocol/markup.ts";
import type { RestHandlers } from "../protocol/rest/call.ts";
import { lineBreak, type supportCalls } from "../protocol/rest/support-calls.ts";
import type { UserRecord } from "../protocol/user-record.ts";
import type { Attempts } from "./brakes/attempts.ts";
import type { Outbox } from "./outbox/outbox.ts";
import { Refusal } from "./refusal.ts";
import type { Settings } from "./settings.ts";

const day = 24 * 60 * 60_000;

interface SupportParts {
  outbox: Outbox;
  attempts: Attempts;
  settings: Settings;
}

/** Passes people's questions on by mail, with the address that waits for the answer. */
export const supportHandlers = ({
  outbox,
  attempts,
  settings: { VIMO_SUPPORT: contact },
}: SupportParts): RestHandlers<typeof supportCalls, UserRecord> => ({
  submitSupportMessage: ({ support }, { firstName, lastName, email }, sender) => {
    if (!contact) throw new Refusal("This platform has no support contact", 404);
    attempts.expectFrom(sender, "questions to the support", { person: 10, network: 100, all: 2000, within: day });
    const name = `${firstName} ${lastName}`.trim();
    // Split before escaping, as escaping first would turn the breaks into text: "a<br><b>" becomes
    // the lines "a" and "&#60;b&#62;", which are joined by real breaks again.
    const lines = support.queryText.split(lineBreak).map(escapeMarkup);
    outbox.send(contact, {
      from: name,
      replyTo: email,
      subject: `Question from ${name}`,
      html: `<p>${lines.join("<br>")}</p><p>Answer to ${escapeMarkup(email)}</p>`,
    });
    return {};
  },
});
