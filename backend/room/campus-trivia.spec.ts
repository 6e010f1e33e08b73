/*
 * Plays whole campus trivia games against real rooms, through the requests and news of a host and
 * several guests. Each test begins with `play()`, which opens the rooms, starts a game and stops
 * where the first question appears. From there the test moves the clock by hand, lets people
 * choose and leave questions, and compares what they are answered and told. Only `Date` is faked:
 * game time stands still until `pass` moves it, while connections and waits take real time.
 */
import { setTimeout } from "node:timers/promises";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AnswerLetter, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { guestToken, type Person, startRooms } from "./room-fixture.ts";

const question = (questionId: string, correctOption: AnswerLetter): TriviaQuestion => ({
  questionId,
  eventId: "100",
  triviaType: "normal",
  questionText: `${questionId}?`,
  correctOption,
  time: 5000,
  optionA: "Yes",
  optionB: "No",
  optionC: "",
  optionD: "",
});
/**
 * Ten seconds of play in all. The right letters differ, so whoever chooses A twice scores 1, not
 * 2.
 */
const questions = [question("first", "A"), question("second", "B")];

let rooms: Awaited<ReturnType<typeof startRooms>>;
beforeEach(() => {
  // Timers stay real, because the rooms and their sockets need them to run; faking them too would
  // leave the waits below hanging.
  vi.useFakeTimers({ toFake: ["Date"] });
});
// `play()` sets `rooms`, so a test that didn't call it would have nothing of its own to close
// here.
afterEach(async () => {
  await rooms.close();
  vi.useRealTimers();
});
const pass = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds);

const begin = (host: Person) => host.send("startTrivia", { triviaStatus: true, participantstatus: true });

/** Starts a game with two guests and Cy, who has an account. Its first question is shown. */
async function play() {
  rooms = await startRooms({ isTriviaMode: true, isCampusTriviaMode: true }, { graceAfterRestart: 1000 });
  const { host, ana, bo } = await rooms.meet();
  const cy = rooms.person("cy000000", { token: guestToken });
  await cy.join();
  await host.ask("campusTriviaQuestions", { starttriviaquestionbank: questions });
  // The host has handed in the questions but not yet distributed them, and a game can't start
  // before that.
  expect(await begin(host)).toMatchObject({ errorCode: "NO_QUESTIONS" });
  await host.ask("distributeQuestionsToAll", { distributeQuestionsToAllFlag: true });
  await begin(host);
  // The clock hasn't moved since the start, so the first question is still to come: choices are
  // refused, and progress shows no questions yet.
  expect(await choose(ana, "A")).toMatchObject({ errorCode: "NOT_NOW" });
  expect(await progress(ana)).toMatchObject({ allQuestions: [] });
  // Lands exactly on the moment the first question appears. A choice 2000 ms later is therefore
  // reported with a time of 2000, and leaving at 3000 gives a total of 3000.
  pass(11_000);
  return { host, ana, bo, cy };
}

/**
 * The `time` of 1 is sent to show that it doesn't count: the results below hold 2000 and 3000,
 * measured by the server's clock.
 */
const choose = (me: Person, selectedOption: AnswerLetter, questionId = "first") =>
  me.send("submitAnswerForCampusTrivia", { selectedOption, questionId, time: 1 });
const leave = (me: Person, lastQuestionId: string) =>
  me.send("submitProgressForCampusTrivia", { lastQuestionId, time: 1 });
const progress = async (me: Person) => (await me.ask("getlastProgressOfCampusTrivia")).data;
const standings = async (me: Person) => (await me.send("getCampusTriviaLeaderboardData")) as object;

it("lets everybody play at their own pace, and ranks by right answers, then by time", async () => {
  const { host, ana, bo, cy } = await play();
  pass(2000);
  await choose(ana, "B");
  await choose(ana, "A"); // the last choice counts
  await leave(ana, "first");
  await leave(ana, "first"); // sent twice, it leaves one question
  expect(await choose(ana, "B", "first")).toMatchObject({ errorCode: "NOT_NOW" });
  // Wrong, since B is right here. Ana stays at one point and is done 3000 ms after the first
  // question appeared.
  await choose(ana, "A", "second");
  expect(await standings(ana)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  pass(1000);
  await leave(ana, "second");
  await choose(cy, "A");
  pass(7000);
  await choose(bo, "A"); // leaves the question open
  // Now 11,501 ms after the first question appeared: past the 10,000 ms of play and the allowance
  // for late clicks.
  pass(1501);
  expect(await choose(bo, "B")).toMatchObject({ errorCode: "TIME_UP" });
  // Cy and Bo never left a question, so the time ran out for them and each counts the full 10,000
  // ms. Ana has as many points but needed less, so she leads.
  const row = (peerName: string, totalScore: number | null, totalTime: number) => ({ peerName, totalScore, totalTime });
  expect(await standings(host)).toMatchObject({
    leaderBoardData: [
      row("Person ana00000", 1, 3000),
      row("Person cy000000", 1, 10_000),
      row("Person bo000000", 1, 10_000),
    ],
  });
  // A guest gets the ranking and the times, but null in place of the score of 1 that the host
  // sees.
  expect(await standings(bo)).toMatchObject({ leaderBoardData: [row("Person ana00000", null, 3000), {}, {}] });
  expect(await host.send("downloadLeaderBoardOfCampusTrivia")).toMatchObject({
    leaderBoardData: [
      ["first?", { selectedAnswer: "A", isCorrectAnswer: true, time: 2000 }, { identifier: "guest@vimo.test" }, {}],
      ["second?", { selectedAnswer: "A", isCorrectAnswer: false }, { selectedAnswer: "" }, { selectedAnswer: "" }],
    ],
  });
  expect(await ana.send("downloadLeaderBoardOfCampusTrivia")).toMatchObject({ errorCode: "NOT_ALLOWED" });
  // Looks through all that Ana was told during the game, so an answer key or an account's address
  // in any message would fail here.
  expect(JSON.stringify(ana.told)).not.toMatch(/correctOption|isCorrectAnswer|vimo.test/);
});

it("lets everybody hear its host until it ends", async () => {
  const { host, ana } = await play();
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  // The whole list is compared, so each page must hear of the start and the end once, in this
  // order.
  const told = [true, false].map((status) => ({ peerId: host.id, status }));
  for (const one of [host, ana]) expect(await one.heard("peerBroadcastModeChanged")).toEqual(told);
});

it("ends the test of who left the tab, for this account on any page, and silences those who play", async () => {
  const { host, ana, bo, cy } = await play();
  const message = { id: "message1", text: "It's A", type: "text", fileContentType: "" };
  for (const [request, to] of [
    ["sendEveryOneMessage", {}],
    ["sendGroupMessage", {}],
    ["sendPrivateMessage", { destId: cy.id, textType: "text" }],
  ] as const)
    expect(await ana.send(request, { message: { ...message, ...to } })).toMatchObject({ errorCode: "TRIVIA" });
  await choose(cy, "A");
  // The same token makes this a second page of Cy's account.
  const phone = rooms.person("cyphone0", { token: guestToken });
  await phone.join();
  await phone.ask("TriviaTabSwitch", { lastQuestionId: 0 });
  expect(await choose(cy, "B"), "their phone was locked beside the laptop").toMatchObject({ success: true });
  await cy.ask("TriviaTabSwitch", { lastQuestionId: 0 });
  expect(await cy.hears("TriviaTabSwitch")).toEqual({ triviaTabSwitch: { isTriviaTabSwitch: true } });
  expect(await ana.heard("TriviaTabSwitch")).toEqual([]);
  const again = rooms.person("cyagain0", { token: guestToken });
  // The run belongs to the account, not the page: a new page learns on joining that the test is
  // over, and its choice is refused.
  expect(await again.join()).toMatchObject({ switchTriviaTab: { isTriviaTabSwitch: true } });
  expect(await choose(again, "B")).toMatchObject({ errorCode: "NOT_PLAYING" });
  // Drops the news heard so far, so that the next line sees only what follows.
  host.forget();
  // Cy no longer has anything to complete, but still counts among the three players.
  expect(await host.hears("remainsToCompleteCampusTrivia")).toEqual({
    remainsToCompleteCampusTrivia: ["Person ana00000", "Person bo000000"],
    playersCount: 3,
  });
  await host.ask("makeCoHost", { peerId: bo.id }); // hosts watch, and don't play
  expect(await bo.hears("remainsToCompleteCampusTrivia")).toEqual({
    remainsToCompleteCampusTrivia: ["Person ana00000"],
    playersCount: 3,
  });
  expect(await bo.hears("getCampusTriviaLeaderboardData")).toMatchObject({ leaderBoardData: [{}, {}, {}] });
});

it("tells its host who was done while their connection was lost", async () => {
  const { host, ana, bo, cy } = await play();
  await host.losesConnection();
  await cy.ask("TriviaTabSwitch", { lastQuestionId: 0 });
  // A real wait, in which the news goes out while the host is away. The game's clock doesn't move.
  await setTimeout(400);
  host.forget();
  await host.join();
  expect(await host.hears("remainsToCompleteCampusTrivia")).toEqual({
    remainsToCompleteCampusTrivia: [ana, bo].map(({ id }) => `Person ${id}`),
    playersCount: 3,
  });
});

it("leads back to the same question after a restart, and welcomes who comes late", async () => {
  const { host, ana, bo, cy } = await play();
  await choose(ana, "A");
  await leave(ana, "first");
  await choose(ana, "B", "second");
  await host.ask("startBrodcastAudio"); // something to keep
  // Everybody starts waiting for their reconnection together with the restart, not after it.
  await Promise.all([rooms.restart(), ...[host, ana, bo, cy].map((person) => person.reconnects())]);
  expect(await ana.join()).toMatchObject({ isTriviaRunning: true, campusTriviaData: { totalTime: 10_000 } });
  pass(2000);
  // 2000 of 10,000 ms have passed since the first question appeared. The same 8000 are left for
  // Ana and for the latecomer, who starts at question 0 without extra time.
  const left = { totalTime: 10_000, remainingTime: 8000 };
  expect(await progress(ana)).toMatchObject({ ...left, questionIndex: 1, answerValue: "B" });
  const late = rooms.person("late0000");
  await late.join();
  expect(await progress(late)).toMatchObject({
    ...left,
    questionIndex: 0,
    allQuestions: [{ questionText: "first?" }, {}],
  });
  expect(await choose(late, "A")).toMatchObject({ success: true });
});

it("goes on as it began when its host chooses the other kind of game, which the next one is", async () => {
  const { host, ana, bo, cy } = await play();
  rooms.save({ isCampusTriviaMode: false, eventName: "Quiz" });
  // Only the new name is told. The changed kind of game is held back until this game ends, even
  // across the restart.
  expect(await ana.hears("eventChanged")).toEqual({ eventName: "Quiz" });
  await Promise.all([rooms.restart(), ...[host, ana, bo, cy].map((person) => person.reconnects())]);
  expect(await ana.join()).toMatchObject({ event: { isCampusTriviaMode: true }, campusTriviaData: {} });
  await host.join();
  ana.forget();
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  // Once the game has ended, the kind chosen earlier takes effect and is told by itself.
  expect(await ana.hears("eventChanged")).toEqual({ isCampusTriviaMode: false });
});

it("tells a whole hall how it stands, and nobody the same again", async () => {
  const { bo } = await play();
  // Pads the index to two digits, so that each id has eight characters like the others, from
  // guest000 to guest059.
  const hall = Array.from({ length: 60 }, (_, index) => rooms.person(`guest0${String(index).padStart(2, "0")}`));
  await Promise.all(hall.map((guest) => guest.join()));
  // Each guest who leaves the tab is done, which changes the standings up to 60 times in quick
  // succession.
  await Promise.all(hall.map((guest) => guest.ask("TriviaTabSwitch", { lastQuestionId: 0 })));
  for (const guest of hall) await guest.hears("getCampusTriviaLeaderboardData");
  bo.socket.disconnect();
  await setTimeout(2500);
  for (const guest of hall) {
    const lists = (await guest.heard("getCampusTriviaLeaderboardData")).map((list) => JSON.stringify(list));
    // A set drops repeats, so the two lists are equal only if no guest got the same standings
    // twice, even after Bo's disconnection.
    expect(lists).toEqual([...new Set(lists)]);
  }
});
