import { Service } from "@angular/core";

/** What this page knows of the trivia game that runs in the room. */
@Service()
export class TriviaService {
  TS_isTriviaStatus = false;
  TS_triviaMode: "Public" | "Private" | "Interview" = "Public";
  /** The last question's result is being shown, group by group. */
  TS_groupBorderDisplayStatus = false;
  TS_participantCorrectAnswer = "";
  /** What each group chose, by its id; and my own group. */
  TS_triviaQuestionAnswer: Record<string, string | undefined> | null = null;
  TS_QuestionAnswerStatus: { answerValue: string } | null = null;
}
