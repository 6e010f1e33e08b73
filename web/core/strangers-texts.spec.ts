/*
 * Guards against patterns whose time explodes on long, repetitive text. Each function that reads
 * strangers' texts gets the same eight inputs, and the time for all eight together has to stay
 * below a limit. What the functions return isn't checked.
 */
import { expect, it } from "vitest";
import { addressesIn } from "../../protocol/email-address.ts";
import { readSpokenLine } from "../../protocol/summary-prompt.ts";
import { writtenMail } from "../../protocol/webinar/mail-markup.ts";
import { defaultTemplate, newEmailBlock } from "../../protocol/webinar/mail-template.ts";
import { stripTags } from "../captions/text/transcript-text.ts";
import { findLinks } from "../chat/message-links.ts";
import { cleanOverlayCss } from "../studio/design/html/overlay-html.ts";

const webinar = { name: "", host: "", date: "", startTime: "", time: "", zone: "", banner: "", recording: "" };

/** Functions that pages or the back end run on whatever somebody sends. */
it.each<[string, (text: string) => unknown]>([
  ["messages", findLinks],
  ["captions", stripTags],
  ["lists of addresses", addressesIn],
  ["designs", (text) => cleanOverlayCss(`url(${text}`)],
  ["conversations", (text) => readSpokenLine(`[00:01] ${text}`)],
  [
    "mails",
    (content) =>
      writtenMail({ ...defaultTemplate("confirmation"), blocks: [newEmailBlock("text", { content })] }, webinar),
  ],
])("reads %s of the worst letters at once", (_, read) => {
  // Every text has about 20,000 letters. `repeat` drops fractions, so "<a " comes 6,666 times,
  // which makes 19,998.
  const worst = [")", ".", "a.", "a@", "<", "<a ", ": ", " "].map((part) => part.repeat(20_000 / part.length));
  const times = [1, 2, 3].map(() => {
    const start = performance.now();
    for (const text of worst) read(`https://x${text}\u2028!`);
    return performance.now() - start;
  });
  // The fastest of three rounds counts, so that one pause of a busy machine doesn't fail the test.
  expect(Math.min(...times)).toBeLessThan(500); // a pattern that begins again at each letter takes many seconds
});
