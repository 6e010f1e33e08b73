import { Service } from "@angular/core";
import type { BodyOf } from "../../protocol/rest/call.ts";
import { triviaCalls } from "../../protocol/rest/trivia-calls.ts";
import type { NewQuestion, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { Remote } from "../core/rest/remote.ts";

type TriviaType = BodyOf<typeof triviaCalls.getquestionbytriviatype>["triviaType"];

/** The trivia questions of events at the platform. Each operation resolves with the reply. */
@Service()
export class QuestionBankRemote extends Remote {
  submitnewquestion = (questionBank: NewQuestion) => this.call(triviaCalls.submitnewquestion, { questionBank });
  editquestion = (questionBank: TriviaQuestion) => this.call(triviaCalls.editquestion, { questionBank });
  getquestionbytriviatype = (eventId: string, triviaType: TriviaType) =>
    this.call(triviaCalls.getquestionbytriviatype, { eventId, triviaType });
  deletequestion = (questionId: string) => this.call(triviaCalls.deletequestion, { questionId });
  deleteQuestionById = (questionId: string) => this.call(triviaCalls.deleteQuestionById, { questionId });
  deleteallquestion = (eventId: string) => this.call(triviaCalls.deleteallquestion, { eventId });
}
