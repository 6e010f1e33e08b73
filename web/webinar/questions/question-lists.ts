import { timesAnswered, type WebinarQaItem, type WebinarQaSettings } from "../../../protocol/room/questions.ts";

/** What each tab shows, newest first. Those who answer have four, the audience has two. */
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

/** What the room tells many at once, with my own questions in their places. Newest first. */
export function withMine(shared: readonly WebinarQaItem[], mine: readonly WebinarQaItem[]) {
  const own = new Set(mine.map(({ id }) => id));
  const others = shared.filter(({ id }) => !own.has(id));
  return [...mine, ...others].sort((one, other) => other.question.time - one.question.time);
}

/** Empty while there are none. */
export const webinarUpvoteCount = (upVote: WebinarQaItem["upVote"]) => upVote || "";

/** Whether one of them is mine. */
export const webinarUpvoteSelection = (votedQuestions: ReadonlySet<string>, { id }: WebinarQaItem) =>
  votedQuestions.has(id);

/** Whether this one has not answered it yet. */
export const webinarTypeanswerResponses = (answers: WebinarQaItem["answers"], peerId: string) =>
  !answers.some((answer) => answer.peerId === peerId);
