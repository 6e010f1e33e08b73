/*
 * Checks the way of a question from the call to the mail in the contact's outbox, and the limit on
 * questions.
 */
import { expect, it } from "vitest";
import { testBackend } from "./testing.ts";

const { call, restart, signUp } = testBackend();

it("passes questions on as they were written, ten a day from one account", async () => {
  const ana = await signUp("ana@example.com");
  const ask = (queryText: string) => call("/support/createSupport", { support: { queryText } }, ana);
  // Without a contact the refusal comes before anything is counted.
  expect(await ask("Hello?")).toMatchObject({ status: 404 });

  await restart({ VIMO_SUPPORT: "Help@example.com" });
  const support = await signUp("help@example.com");
  expect(await ask("  ")).toMatchObject({ status: 400, error: "Write your question first" });
  expect(await ask("Where is <b>my</b> event?<br>Ana")).toMatchObject({ success: true });
  const { mails } = await call("/outbox/getMails", {}, support);
  expect(mails[0]).toMatchObject({ from: "Ana Lopez", subject: "Question from Ana Lopez" });
  expect(mails[0].html).toContain("<p>Where is &#60;b&#62;my&#60;/b&#62; event?<br>Ana</p>");
  expect(mails[0].html).toContain("ana@example.com");

  // Nine more make ten with the first, so the next is refused. The blank question was not counted,
  // or the ninth here would already fail.
  for (let asked = 1; asked < 10; asked++) await ask("And now?");
  expect(await ask("And now?")).toMatchObject({ status: 429 });
});
