import { readFile } from "node:fs/promises";
import { guides, questions } from "../web/public/texts/questions.ts";
import { expect, test } from "./people.ts";
import { textOf } from "./pdf-text.ts";

test("the printed guides say what the page says: after a change, node tools/run.mjs guides prints them anew", async () => {
  for (const { file, numbers } of Object.values(guides)) {
    const printed = await textOf(new Uint8Array(await readFile(`assets/downloads/${file}`)));
    const answers = numbers.map((number) => questions[number - 1]?.[1].replace(/\s/g, "") ?? "");
    expect(answers.filter((answer) => !printed.includes(answer))).toEqual([]);
  }
});
