import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { triviaCalls } from "../../protocol/rest/trivia-calls.ts";
import { type NewQuestion, optionOf } from "../../protocol/trivia-question.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { Refusal } from "../refusal.ts";
import type { QuestionRights } from "./question-rights.ts";
import type { QuestionStore } from "./question-store.ts";

const mostQuestions = 500;

export function questionHandlers(
  rights: QuestionRights,
  questions: QuestionStore,
): RestHandlers<typeof triviaCalls, UserRecord> {
  const deletequestion = ({ questionId }: { questionId: string }, caller: UserRecord) => {
    rights.eventOfQuestion(questionId, caller);
    questions.delete(questionId);
    return {};
  };

  return {
    submitnewquestion: ({ questionBank }, caller) => {
      const event = rights.eventByNumber(questionBank.eventId, caller);
      expectRightOption(questionBank);
      if (questions.questionsOf(event, questionBank.triviaType).length >= mostQuestions)
        throw new Refusal(`An event has room for ${String(mostQuestions)} questions`);
      return { questionBank: questions.add(event, questionBank) };
    },
    editquestion: ({ questionBank }, caller) => {
      rights.eventOfQuestion(questionBank.questionId, caller);
      expectRightOption(questionBank);
      questions.change(questionBank);
      return { questionBank };
    },
    getquestionbytriviatype: ({ eventId, triviaType }, caller) => ({
      questionBank: questions.questionsOf(rights.eventByNumber(eventId, caller), triviaType),
    }),
    createImange: ({ questionId }, caller) => {
      rights.eventOfQuestion(questionId, caller);
      return {};
    },
    updateQuestionImage: ({ questionId, questionImage }, caller) => {
      rights.eventOfQuestion(questionId, caller);
      for (const { img, imagebasedon } of questionImage) if (!img) questions.media.remove(questionId, imagebasedon);
      return {};
    },
    getOnlineVideoByQuestionId: ({ questionId }, caller) => {
      rights.eventOfQuestion(questionId, caller);
      return { path: questions.streamOf(questionId) };
    },
    deletequestion,
    // Here a question goes whole: a second call finds nothing.
    deleteQuestionById: (question, caller) =>
      questions.eventOf(question.questionId) === null ? {} : deletequestion(question, caller),
    deleteallquestion: ({ eventId }, caller) => {
      questions.deleteAll(rights.eventByNumber(eventId, caller), "normal");
      return {};
    },
  };
}

function expectRightOption(question: NewQuestion) {
  if (!optionOf(question, question.correctOption)) throw new Refusal(`Option ${question.correctOption} is blank`);
}
