import type { DrawnQuestion, RandomTriviaRequest } from "../../protocol/rest/random-trivia-calls.ts";
import { answerLetters } from "../../protocol/trivia-question.ts";
import bank from "./shared-bank.json" with { type: "json" };

/** A question of the bank's file. Its first option is the right one. */
type Entry = [number: number, question: string, ...options: string[]];

export const triviaCategories = bank.map(({ name }, index) => ({
  triviaCategoryId: index + 1,
  triviaCategoryName: name,
}));

let entries = 0;
export const triviaSubCategories = bank
  .flatMap(({ subCategories }, index) => subCategories.map((each) => ({ ...each, triviaCategoryId: index + 1 })))
  .map(({ triviaCategoryId, name, questions }, index) => ({
    triviaCategoryId,
    subCategoryId: index + 1,
    subCategoryName: name,
    entries: questions.map((texts) => [++entries, ...texts] as Entry),
  }));

/** Draws as many questions as there are, from each category in turn. A sub-category narrows its own category. */
export function drawQuestions(wanted: RandomTriviaRequest): DrawnQuestion[] {
  const piles = shuffled(wanted.triviaCategory).map((id) => {
    const all = triviaSubCategories.filter(({ triviaCategoryId }) => triviaCategoryId === id);
    const chosen = all.filter(({ subCategoryId }) => wanted.triviaSubcategory.includes(subCategoryId));
    const found = (chosen.length ? chosen : all).flatMap(({ entries }) => entries);
    return shuffled(found.filter(([number]) => !wanted.randomDeleteQuestionArray.includes(number)));
  });
  const inTurn = Array.from({ length: wanted.numberOfQuestion }, (_, at) =>
    piles.flatMap((pile) => pile.slice(at, at + 1)),
  );
  return inTurn.flat().slice(0, wanted.numberOfQuestion).map(toldQuestion);
}

function toldQuestion([questionDBId, questionText, right = "", ...wrong]: Entry): DrawnQuestion {
  const options = shuffled([right, ...wrong]);
  const [optionA = "", optionB = "", optionC = "", optionD = ""] = options;
  const correctOption = answerLetters[options.indexOf(right)] ?? "A";
  return { questionDBId, questionText, optionA, optionB, optionC, optionD, correctOption };
}

const shuffled = <Item>(items: readonly Item[]) =>
  items
    .map((item) => ({ item, place: Math.random() }))
    .sort((one, other) => one.place - other.place)
    .map(({ item }) => item);
