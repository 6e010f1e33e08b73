import { timesAnswered, type WebinarQaItem, type WebinarQaSettings } from "../../../protocol/room/questions.ts";

/** The lists of all tabs: four for those who answer, two for the audience. */
export const emptyLists = {
  unanswredQuestionAndAnswerList: [] as WebinarQaItem[],
  answredQuestionAndAnswerList: [] as WebinarQaItem[],
  dismissedQuestionAndAnswerList: [] as WebinarQaItem[],
  privateQuestionAndAnswerList: [] as WebinarQaItem[],
  openQuestionAndAnswerList: [] as WebinarQaItem[],
  myquestionQuestionAndAnswerList: [] as WebinarQaItem[],
};
export type QuestionLists = typeof emptyLists;

interface Reader {
  id: string;
  answers: boolean;
}

export function listsFor(
  reader: Reader,
  items: readonly WebinarQaItem[],
  { displayAllQuestion }: Pick<WebinarQaSettings, "displayAllQuestion">,
): QuestionLists {
  const standing = items.filter((item) => !item.isDissmissed);
  const answered = standing.filter((item) => timesAnswered(item) > 0);
  if (!reader.answers) {
    const shown = displayAllQuestion ? standing : answered;
    return {
      ...emptyLists,
      openQuestionAndAnswerList: shown.filter(({ question }) => !question.isprivately),
      myquestionQuestionAndAnswerList: items.filter(({ question }) => question.peerId === reader.id),
    };
  }
  const waiting = standing.filter((item) => timesAnswered(item) === 0);
  return {
    ...emptyLists,
    unanswredQuestionAndAnswerList: waiting.filter(({ question }) => !question.isprivately),
    answredQuestionAndAnswerList: answered,
    dismissedQuestionAndAnswerList: items.filter((item) => item.isDissmissed),
    privateQuestionAndAnswerList: waiting.filter(({ question }) => question.isprivately),
  };
}

/** The questions that the room tells many at once together with my own ones, newest first. */
export function withMine(shared: readonly WebinarQaItem[], mine: readonly WebinarQaItem[]) {
  const own = new Set(mine.map(({ id }) => id));
  const others = shared.filter(({ id }) => !own.has(id));
  return [...mine, ...others].sort((one, other) => other.question.time - one.question.time);
}

/** The number of votes, or "" if there are none. */
export const webinarUpvoteCount = (upVote: WebinarQaItem["upVote"]) => upVote || "";

/** Whether I have voted for this question. */
export const webinarUpvoteSelection = (votedQuestions: ReadonlySet<string>, { id }: WebinarQaItem) =>
  votedQuestions.has(id);

/** Whether this person has yet to answer. */
export const webinarTypeanswerResponses = (answers: WebinarQaItem["answers"], peerId: string) =>
  !answers.some((answer) => answer.peerId === peerId);
