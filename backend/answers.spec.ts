/*
 * Checks what `Answers` keeps and for how long, with databases in memory: one payer's long answers
 * are thinned out, and an answer is repeated only for a limited time.
 */
import { DatabaseSync } from "node:sqlite";
import { expect, it, onTestFinished, vi } from "vitest";
import { Answers } from "./answers.ts";

it("keeps a few long answers of each payer, however they take turns", async () => {
  const database = new DatabaseSync(":memory:");
  const answers = new Answers(database);
  // 100,000 letters, so about 49 such answers fit into the 5,000,000 of one payer.
  const long = { text: "Tea? ".repeat(20_000) };
  for (let number = 0; number < 600; number++) {
    const isOther = number % 20 === 0;
    await answers.once(isOther ? "other" : "writer", String(number), () => Promise.resolve(isOther ? {} : long));
  }
  const kept = database.prepare("SELECT count(*) AS count FROM givenAnswers WHERE payer = 'writer'").get();
  // The writer gives 570 answers. Old ones are deleted by chance, about once in 20 calls, so the
  // limit leaves much room above 49.
  expect(kept?.["count"]).toBeLessThan(400);
});

it("remembers an answer for who didn't hear it, and for no wish of the next day", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const answers = new Answers(new DatabaseSync(":memory:"));
  let sent = 0;
  const remind = () => answers.once("host", "reminder", () => Promise.resolve({ sent: ++sent }));
  expect([await remind(), await remind()]).toEqual([{ sent: 1 }, { sent: 1 }]);
  vi.setSystemTime(Date.now() + 24 * 60 * 60_000);
  expect([await remind(), await remind()]).toEqual([{ sent: 2 }, { sent: 2 }]);
});
