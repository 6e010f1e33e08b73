import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { triviaCalls } from "../../protocol/rest/trivia-calls.ts";
import { type NewQuestion, optionOf } from "../../protocol/trivia-question.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { ownEvent } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import { triviaHost } from "../room/member.ts";
import type { RunningEvents } from "../room/platform.ts";
import type { QuestionStore } from "./question-store.ts";

const mostQuestions = 500;

/** Right answers are for the owner of the event and for who hosts its trivia now. */
export function questionHandlers(
  events: EventStore,
  questions: QuestionStore,
  running: RunningEvents,
): RestHandlers<typeof triviaCalls, UserRecord> {
  const hosted = (event: StoredEvent | null, caller: UserRecord) =>
    event && running.isAllowed(event.eventNumber, caller.id, triviaHost) ? event : ownEvent(event, caller);
  const eventOfQuestion = (questionId: string, caller: UserRecord) => {
    const eventId = questions.eventOf(questionId);
    if (eventId === null) throw new Refusal("This question was deleted", 404);
    return hosted(events.eventById(eventId), caller);
  };

  const deletequestion = ({ questionId }: { questionId: string }, caller: UserRecord) => {
    eventOfQuestion(questionId, caller);
    questions.delete(questionId);
    return {};
  };

  return {
    submitnewquestion: ({ questionBank }, caller) => {
      const event = hosted(events.eventByNumber(questionBank.eventId), caller);
      expectRightOption(questionBank);
      if (questions.questionsOf(event, questionBank.triviaType).length >= mostQuestions)
        throw new Refusal(`An event has room for ${String(mostQuestions)} questions`);
      return { questionBank: questions.add(event, questionBank) };
    },
    editquestion: ({ questionBank }, caller) => {
      eventOfQuestion(questionBank.questionId, caller);
      expectRightOption(questionBank);
      questions.change(questionBank);
      return { questionBank };
    },
    getquestionbytriviatype: ({ eventId, triviaType }, caller) => ({
      questionBank: questions.questionsOf(hosted(events.eventByNumber(eventId), caller), triviaType),
    }),
    deletequestion,
    // Here a question goes whole: a second call finds nothing.
    deleteQuestionById: (question, caller) =>
      questions.eventOf(question.questionId) === null ? {} : deletequestion(question, caller),
    deleteallquestion: ({ eventId }, caller) => {
      questions.deleteAll(hosted(events.eventByNumber(eventId), caller), "normal");
      return {};
    },
  };
}

function expectRightOption(question: NewQuestion) {
  if (!optionOf(question, question.correctOption)) throw new Refusal(`Option ${question.correctOption} is blank`);
}
