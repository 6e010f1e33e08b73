/*
 * Checks the shared bank's data, the drawing of questions from it, and the life of drawn questions
 * in an event. The first two tests call the bank directly and compare with its JSON file; the last
 * goes through the backend as a host would, from drawing to throwing out.
 */
import { expect, it } from "vitest";
import type { TriviaQuestion } from "../../protocol/trivia-question.ts";
import { testBackend } from "../testing.ts";
import bank from "./shared-bank.json" with { type: "json" };
import { drawQuestions, triviaSubCategories } from "./shared-bank.ts";

const all = bank.flatMap(({ subCategories }) => subCategories.flatMap(({ questions }) => questions));
/**
 * Sub-category ids start at 1, so the 0 here matches none and both categories are drawn from in
 * full.
 */
const wanted = { numberOfQuestion: 10, triviaCategory: [1, 2], triviaSubcategory: [0], randomDeleteQuestionArray: [] };

it("has questions that all differ, and so do their four options", () => {
  expect(new Set(all.map(([question]) => question)).size).toBe(all.length);
  // Five texts are the question and its four options. Equal options would make it unclear which
  // one is right.
  expect(all.filter((texts) => texts.length !== 5 || new Set(texts).size !== 5)).toEqual([]);
});

it("draws from each category in turn, within the chosen parts, as many as are left", () => {
  const subCategoriesOf = (numbers: number[]) =>
    numbers.map((number) => triviaSubCategories.find(({ entries }) => entries.some(([each]) => each === number)));
  // Sub-category 2 narrows category 1 and leaves category 2 whole. Two piles taking turns for ten
  // questions give five each.
  const drawn = drawQuestions({ ...wanted, triviaSubcategory: [2] });
  const from = subCategoriesOf(drawn.map(({ questionDBId }) => questionDBId));
  expect(new Set(drawn.map(({ questionDBId }) => questionDBId)).size).toBe(10);
  expect(from.filter((each) => each?.triviaCategoryId === 2)).toHaveLength(5);
  expect(from.filter((each) => each?.subCategoryId === 2)).toHaveLength(5);
  for (const question of drawn) {
    // The options are shuffled when drawn, so the letter must lead back to the text that stands
    // first in the bank.
    const [, right] = all.find(([text]) => text === question.questionText) ?? [];
    expect(question[`option${question.correctOption}`]).toBe(right);
  }

  const [part] = triviaSubCategories;
  const numbers = part?.entries.map(([number]) => number) ?? [];
  // Excludes all numbers of the first sub-category but one. Ten are asked for, and the single one
  // left is all that comes.
  const last = { ...wanted, triviaCategory: [1], triviaSubcategory: [1], randomDeleteQuestionArray: numbers.slice(1) };
  expect(drawQuestions(last).map(({ questionDBId }) => questionDBId)).toEqual(numbers.slice(0, 1));
});

const backend = testBackend();

it("keeps drawn questions beside the host's own, and remembers which were thrown out", async () => {
  const [hanna, ana] = [await backend.signUp("hanna@vimo.test"), await backend.signUp("ana@vimo.test")];
  const { eventNumber: eventId } = await backend.createEvent({ isTriviaMode: true }, hanna);
  const trivia = (path: string, body?: unknown, token = hanna) => backend.call(`/trivia/${path}`, body, token);
  const listed = async (type: string) => (await trivia(`getQuestionByIdByType/${eventId}/${type}`))["questionBank"];

  const { triviaQuestionDB } = await trivia("createRandomQuestionBank", { randomTrivia: wanted });
  // Of the ten drawn, the first is stored as the host's own and the other nine are imported as
  // random. A drawn question has no event or time yet, so both are added here.
  const [first, ...others] = (triviaQuestionDB as object[]).map((each) => ({ ...each, eventId, time: 5000 }));
  await trivia("submitNewQuestion", { questionBank: { ...first, triviaType: "normal" } });
  const drawn = { questionBank: others.map((each) => ({ ...each, triviaType: "random" })) };
  expect(await trivia("importRandomQuestion", drawn, ana)).toMatchObject({ status: 404 });
  const imported = (await trivia("importRandomQuestion", drawn))["questionBank"] as TriviaQuestion[];
  expect(await listed("random")).toEqual(imported);

  const [thrownOut] = imported;
  const unwanted = { randomQuestionTempDelete: thrownOut };
  expect(await trivia("addDeleteQuestionBank", unwanted, ana)).toMatchObject({ status: 404 });
  await trivia("addDeleteQuestionBank", unwanted);
  // Nine were imported and one thrown out, which leaves eight.
  expect(await listed("random")).toHaveLength(8);
  // Clears the random questions only: the host's own one stays, and so does the memory of the one
  // thrown out.
  await trivia("deleteQuestionBankByEventId", { eventId });
  expect(await listed("random")).toEqual([]);
  expect(await listed("normal")).toHaveLength(1);
  expect(await trivia("getDeleteQuestionBank", { eventId })).toMatchObject({
    randomquestiontempdelete: [{ questionDBId: thrownOut?.questionDBId }],
  });
});
