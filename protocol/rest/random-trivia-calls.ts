import * as v from "valibot";
import { anyId, count, eventNumber, shortList } from "../texts.ts";
import { answerLetters, newQuestion, triviaQuestion } from "../trivia-question.ts";
import { signedIn } from "./call.ts";

const eventId = eventNumber;
const triviaCategoryId = count(1e6);
const bankNumber = count(1e9);

const category = v.object({ triviaCategoryId, triviaCategoryName: v.string() });
const subCategory = v.object({ subCategoryId: v.number(), subCategoryName: v.string() });
export interface TriviaCategory extends v.InferOutput<typeof category> {}
export interface TriviaSubCategory extends v.InferOutput<typeof subCategory> {}

const randomTrivia = v.object({
  numberOfQuestion: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(25)),
  triviaCategory: shortList(triviaCategoryId, 2),
  /** The numbers of sub-categories in the list of all, from 1; 0 for none. */
  triviaSubcategory: shortList(triviaCategoryId, 2),
  /** Questions that mustn't be drawn. */
  randomDeleteQuestionArray: shortList(bankNumber, 1000),
});
export interface RandomTriviaRequest extends v.InferOutput<typeof randomTrivia> {}

const drawnQuestion = v.object({
  questionDBId: bankNumber,
  questionText: v.string(),
  optionA: v.string(),
  optionB: v.string(),
  optionC: v.string(),
  optionD: v.string(),
  correctOption: v.picklist(answerLetters),
});
export interface DrawnQuestion extends v.InferOutput<typeof drawnQuestion> {}

/** Questions that the platform has for everybody, and those that an event plays of them. */
export const randomTriviaCalls = {
  getTriviaCategory: signedIn("GET /trivia/getTriviaCategory", {}, { triviacategory: v.array(category) }),
  getallTriviaSubCategory: signedIn(
    "GET /trivia/getTriviaSubCategory",
    {},
    { triviasubcategory: v.array(subCategory) },
  ),
  getTriviaSubCategory: signedIn(
    "GET /trivia/getTriviaSubCategoryById/:triviaCategoryId",
    { triviaCategoryId },
    { subCategory: v.array(subCategory) },
  ),
  /** Draws questions. They belong to the event once they are imported. */
  setRandomQuestionBank: signedIn(
    "POST /trivia/createRandomQuestionBank",
    { randomTrivia },
    { triviaQuestionDB: v.array(drawnQuestion) },
  ),
  importrandomquestion: signedIn(
    "POST /trivia/importRandomQuestion",
    { questionBank: shortList(newQuestion, 25) },
    { questionBank: v.array(triviaQuestion) },
    { once: true },
  ),
  /** Deletes the drawn questions, but not those that a host has written. */
  deleteQuestionBankByEventId: signedIn("POST /trivia/deleteQuestionBankByEventId", { eventId }),
  /** Removes a drawn question, and remembers it so that it isn't drawn again. */
  adddeletequestionbank: signedIn("POST /trivia/addDeleteQuestionBank", {
    randomQuestionTempDelete: v.object({ questionId: anyId }),
  }),
  getdeletequestionbank: signedIn(
    "POST /trivia/getDeleteQuestionBank",
    { eventId },
    { randomquestiontempdelete: v.array(triviaQuestion) },
  ),
};
