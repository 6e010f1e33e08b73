/*
 * Plays through what happens to a test that somebody takes alone when the page and the room
 * disagree: progress made on another page, a tab left while offline, and a different test on
 * return. Each spec sets the socket's answers by message name, applies a snapshot as if the player
 * came in, and then looks at the trivia state and at the messages asked. Much of this is
 * asynchronous, so the specs poll before they take the next step.
 */
import { ErrorHandler } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { TriviaRole } from "../../../protocol/enumerations.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { RoomTopics } from "../../room/client/room-topics.ts";
import { Stay } from "../../room/client/stay.ts";
import { peer, roomWith } from "../../room/room-fixture.ts";
import { TriviaService } from "../trivia-service.ts";

/**
 * Ten minutes each, so the totals below are 600,000 times the number of questions.
 */
const question = (questionId: string) => ({
  questionId,
  questionText: "Largest planet?",
  optionA: "Mars",
  optionB: "Jupiter",
  optionC: "",
  optionD: "",
  time: 600_000,
});

it("who has gone on with a test on another page goes on there, and reads why an answer doesn't count", async () => {
  const { room, socket } = roomWith("Ana");
  // Silenced and watched, as this is where an error arrives that the player should read.
  const heard = vi.spyOn(TestBed.inject(ErrorHandler), "handleError").mockReturnValue();
  const [topics, trivia] = [TestBed.inject(RoomTopics), TestBed.inject(TriviaService)];
  const progress = { allQuestions: ["a", "b", "c"].map(question), totalTime: 1_800_000, answerValue: "" };
  socket.answers.getlastProgressOfCampusTrivia = { ...progress, questionIndex: 0 };
  const me = peer("me", { triviaRole: TriviaRole.TriviaPlaying });
  // One minute into a test of thirty, so the page's own clock has not run out, and "The time is
  // up" below comes from the room's answer alone.
  const campusTriviaData = { startedAt: Date.now() - 60_000, totalTime: 1_800_000, questionsCount: 3 };
  topics.applySnapshot({ me, isTriviaRunning: true, campusTriviaData });
  await expect.poll(() => trivia.question?.questionId).toBe("a");
  // Another page is already at the third question. The refusal makes this one ask for the progress
  // again and move from "a" to "c", without an error for the player.
  socket.answers.submitAnswerForCampusTrivia = new RoomError("You have left this question.", "NOT_NOW");
  socket.answers.getlastProgressOfCampusTrivia = { ...progress, questionIndex: 2 };
  room.chooseCampusAnswer("A");
  await expect.poll(() => trivia.question?.questionId).toBe("c");
  expect(heard).not.toHaveBeenCalled();

  // Unlike `NOT_NOW`, this refusal can't be settled by moving on, so it is reported, and just
  // once.
  const late = new RoomError("The time is up.", "TIME_UP");
  socket.answers.submitAnswerForCampusTrivia = late;
  room.chooseCampusAnswer("A");
  await expect.poll(() => heard.mock.calls).toEqual([[late]]);
});

it("who has left the tab too often while the connection was lost is out when it is back", async () => {
  const { room, socket } = roomWith("Ana");
  const [topics, trivia] = [TestBed.inject(RoomTopics), TestBed.inject(TriviaService)];
  const progress = { allQuestions: [question("a")], totalTime: 600_000, questionIndex: 0, answerValue: "" };
  socket.answers.getlastProgressOfCampusTrivia = progress;
  // Kept outside `comeIn`, so that both arrivals belong to the same test.
  const startedAt = Date.now() - 60_000;
  const comeIn = () =>
    topics.applySnapshot({
      me: peer("me", { triviaRole: TriviaRole.TriviaPlaying }),
      isTriviaRunning: true,
      campusTriviaData: { startedAt, totalTime: 600_000, questionsCount: 1 },
      switchTriviaTab: null,
    });
  comeIn();
  await expect.poll(() => trivia.question?.questionId).toBe("a");
  // The room doesn't take the message, so only the page knows that the tab was left. The snapshot
  // accordingly still says `switchTriviaTab: null`.
  socket.answers.TriviaTabSwitch = new RoomError("You are not connected to the event.", "NOT_CONNECTED");
  room.TriviaTabSwitch();
  // Waits until the message has been tried, as the stay must end after that and not before.
  await expect.poll(() => socket.asked.at(-1)?.[0]).toBe("TriviaTabSwitch");
  TestBed.inject(Stay).end();
  delete socket.answers.TriviaTabSwitch;
  // Emptied, so that the last check finds a message sent after the return and not the failed one.
  socket.asked.length = 0;
  comeIn();
  // Checked without polling: the player is out as soon as the snapshot is applied, before the room
  // has heard of it.
  expect(trivia.TS_viewLeaderboardValue).toBe(true);
  await expect.poll(() => socket.asked.map(([name]) => name)).toContain("TriviaTabSwitch");
});

it("who comes back to another test than the one they left begins it at its first question", async () => {
  const { room, socket } = roomWith("Ana");
  const [topics, trivia] = [TestBed.inject(RoomTopics), TestBed.inject(TriviaService)];
  // Comes in with a cleared page, to a room that says the first question is still open.
  const comeIn = async (startedAt: number, ...ids: string[]) => {
    topics.clear();
    socket.asked.length = 0;
    const allQuestions = ids.map(question);
    const totalTime = 600_000 * ids.length;
    socket.answers.getlastProgressOfCampusTrivia = { allQuestions, totalTime, questionIndex: 0, answerValue: "" };
    topics.applySnapshot({
      me: peer("me", { triviaRole: TriviaRole.TriviaPlaying }),
      isTriviaRunning: true,
      campusTriviaData: { startedAt, totalTime, questionsCount: ids.length },
    });
    // Steps that were kept for this test win over the room's index 0. With both questions left
    // there is none to show, so null is expected; without steps it is the first id.
    await expect.poll(() => trivia.question?.questionId ?? null).toBe(trivia.campusSteps.length ? null : ids[0]);
  };
  const began = Date.now() - 60_000;
  await comeIn(began, "a", "b");
  for (const letter of ["A", "B"] as const) {
    room.chooseCampusAnswer(letter);
    room.leaveCampusQuestion();
  }
  // Differs from the 4 of a new game, so that a kept value can be told from a fresh one.
  trivia.tabSwitchAttempt = 1;
  expect(trivia.TS_viewLeaderboardValue).toBe(true);

  // Taken while the first test's progress is in place, for the reload at the end.
  const kept = topics.keep();
  await comeIn(began, "a", "b");
  expect([trivia.TS_viewLeaderboardValue, trivia.tabSwitchAttempt], "the same test").toEqual([true, 1]);

  // Another start time and other questions, so nothing of the first test may carry over.
  await comeIn(began + 30_000, "c", "d");
  expect(trivia).toMatchObject({ campusSteps: [], TS_viewLeaderboardValue: false, tabSwitchAttempt: 4 });
  // The answers to "a" and "b" must not be sent into the test with "c" and "d".
  expect(socket.asked.map(([name]) => name)).not.toContain("submitAnswerForCampusTrivia");

  // Imitates a reload: what the page remembers is dropped and then filled from what was kept.
  // `comeIn` clears the topics once more, and the restored progress has to outlast that.
  topics.forget();
  topics.restore(kept);
  await comeIn(began, "a", "b");
  expect(trivia.tabSwitchAttempt, "after a reload").toBe(1);
});
