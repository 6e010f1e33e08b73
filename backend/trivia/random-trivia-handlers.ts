/*
 * Answers the calls about random trivia: it lists the shared bank's categories, draws questions
 * from it, and keeps the drawn ones that a host imports into an event. Drawing stores nothing;
 * questions reach the event only when the client sends them back for import. Calls that touch an
 * event first go through `questionRights` with the caller, and only then reach the question store.
 */
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { randomTriviaCalls } from "../../protocol/rest/random-trivia-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { QuestionRights } from "./question-rights.ts";
import { expectRightOption, type QuestionStore } from "./question-store.ts";
import { drawQuestions, triviaCategories, triviaSubCategories } from "./shared-bank.ts";

interface RandomTriviaParts {
  questionRights: QuestionRights;
  questions: QuestionStore;
}

export const randomTriviaHandlers = ({
  questionRights,
  questions,
}: RandomTriviaParts): RestHandlers<typeof randomTriviaCalls, UserRecord> => ({
  getTriviaCategory: () => ({ triviacategory: triviaCategories }),
  getallTriviaSubCategory: () => ({ triviasubcategory: triviaSubCategories.map(withoutEntries) }),
  getTriviaSubCategory: ({ triviaCategoryId: id }) => ({
    subCategory: triviaSubCategories.filter(({ triviaCategoryId }) => triviaCategoryId === id).map(withoutEntries),
  }),
  setRandomQuestionBank: ({ randomTrivia }) => ({ triviaQuestionDB: drawQuestions(randomTrivia) }),
  // Rights, right options and room for the whole batch are checked before `addAll`, so a refusal
  // by one of them leaves nothing stored.
  importrandomquestion: ({ questionBank }, caller) => {
    const event = questionRights.eventOfAll(questionBank, caller);
    if (!event) return { questionBank: [] };
    questionBank.forEach(expectRightOption);
    questions.expectRoom(event, "random", questionBank.length);
    return {
      questionBank: questions.addAll(
        event,
        questionBank.map((each) => ({ ...each, triviaType: "random" })),
      ),
    };
  },
  deleteQuestionBankByEventId: ({ eventId }, caller) => {
    questions.deleteAll(questionRights.eventByNumber(eventId, caller), "random");
    return {};
  },
  // The event that `eventOfQuestion` finds isn't needed here; the call stands for its check of the
  // caller and must come before `throwOut`.
  adddeletequestionbank: ({ randomQuestionTempDelete: { questionId } }, caller) => {
    questionRights.eventOfQuestion(questionId, caller);
    questions.throwOut(questionId);
    return {};
  },
  // The `questionDBId` of these is what `drawQuestions` skips when a client sends it in
  // `randomDeleteQuestionArray`.
  getdeletequestionbank: ({ eventId }, caller) => ({
    randomquestiontempdelete: questions.questionsOf(questionRights.eventByNumber(eventId, caller), "thrownOut"),
  }),
});

/**
 * Leaves out `entries`, which hold the questions with the right option first.
 */
const withoutEntries = ({ subCategoryId, subCategoryName }: (typeof triviaSubCategories)[number]) => ({
  subCategoryId,
  subCategoryName,
});
