/*
 * Checks which verdict a group gets, with "B" as the right answer. My own group is judged by
 * TS_QuestionAnswerStatus, the others by their entry in TS_triviaQuestionAnswer.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { triviaResultOf } from "./trivia-result.ts";

const shown: Partial<TriviaService> = {
  TS_groupBorderDisplayStatus: true,
  TS_participantCorrectAnswer: "B",
  TS_triviaQuestionAnswer: { one: "B", two: "A" },
  TS_QuestionAnswerStatus: { answerValue: "C", peerId: "", peerName: "", groupId: "mine", questionId: 0 },
};

// "silent" has no entry among the answers and still counts as wrong. "one" turns wrong once it is
// mine, because "C" from my own status is then compared instead of its listed "B".
it.each([
  ["one", false, {}, "correct"],
  ["two", false, {}, "wrong"],
  ["silent", false, {}, "wrong"],
  ["one", true, {}, "wrong"],
  ["one", true, { TS_QuestionAnswerStatus: null }, null],
  ["one", false, { TS_triviaMode: "Interview" }, null],
  ["one", false, { TS_groupBorderDisplayStatus: false }, null],
] as const)("group %s, mine: %s, %o", (groupId, isMine, state, result) => {
  expect(triviaResultOf(groupId, isMine, Object.assign(TestBed.inject(TriviaService), shown, state))).toBe(result);
});
