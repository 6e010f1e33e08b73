import * as v from "valibot";
import { newQuestion, triviaQuestion } from "../trivia-question.ts";
import { signedIn } from "./call.ts";

const questionId = v.string();
/** The event's number. */
const eventId = v.string();

/** The questions of an event, for its owner and for who hosts its trivia now. */
export const triviaCalls = {
  submitnewquestion: signedIn(
    "POST /trivia/submitNewQuestion",
    { questionBank: newQuestion },
    { questionBank: triviaQuestion },
  ),
  editquestion: signedIn(
    "POST /trivia/editQuestion",
    { questionBank: triviaQuestion },
    { questionBank: triviaQuestion },
  ),
  getquestionbytriviatype: signedIn(
    "GET /trivia/getQuestionByIdByType/:eventId/:triviaType",
    { eventId, triviaType: v.picklist(["normal", "random"]) },
    { questionBank: v.array(triviaQuestion) },
  ),
  deletequestion: signedIn("POST /trivia/deleteQuestionBank", { questionId }),
  /** What is left of a question that was deleted. */
  deleteQuestionById: signedIn("POST /trivia/deleteQuestionById", { questionId }),
  deleteallquestion: signedIn("POST /trivia/deleteAllQuestion", { eventId }),
};
