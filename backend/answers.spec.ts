import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { Answers } from "./answers.ts";

it("keeps a few long answers of each payer, however they take turns", async () => {
  const database = new DatabaseSync(":memory:");
  const answers = new Answers(database);
  const long = { text: "Tea? ".repeat(20_000) };
  for (let number = 0; number < 600; number++) {
    const isOther = number % 20 === 0;
    await answers.once(isOther ? "other" : "writer", String(number), () => Promise.resolve(isOther ? {} : long));
  }
  const kept = database.prepare("SELECT count(*) AS count FROM givenAnswers WHERE payer = 'writer'").get();
  expect(kept?.["count"]).toBeLessThan(400);
});
