/*
 * Plays trivia games from the side of the people in a room, who send requests and are checked for
 * the replies and notifications they get. A game goes through `enter`, `play` and `reveal`, then
 * `answer`, `tell` and `next` for its questions, in that order, as the rules refuse steps that
 * come too early. The first tests cover judging, secrecy and refusals; the later ones cover who
 * leads a game when connections, pages or the server go away, and which groups people are in
 * afterwards.
 */
import { setTimeout } from "node:timers/promises";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { DeviceKind, TriviaRole } from "../../protocol/enumerations.ts";
import type { TriviaMode } from "../../protocol/trivia-phase.ts";
import type { AnswerLetter, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { guestToken, hostToken, type Person, startRooms } from "./room-fixture.ts";

/**
 * The number is part of each text, so that a test can tell from "one 1" or "Question 2" which
 * question has reached a player. `time` is in milliseconds, compared with the clock that `pass`
 * moves.
 */
const question = (number: number, correctOption: AnswerLetter): TriviaQuestion => ({
  questionId: `q${String(number)}`,
  eventId: "100",
  triviaType: "normal",
  questionText: `Question ${String(number)}?`,
  optionA: `one ${String(number)}`,
  optionB: `two ${String(number)}`,
  optionC: "",
  optionD: "",
  correctOption,
  time: 5000,
});
const questions = [question(1, "A"), question(2, "B")];

let rooms: Awaited<ReturnType<typeof startRooms>>;
// Only `Date` is faked. Sockets, polling and waits such as `reload: 20` need real timers, and
// would hang if those were faked, too.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
});
// Each test has to assign `rooms` itself. One that doesn't would have the rooms of the test before
// it closed a second time.
afterEach(async () => {
  await rooms.close();
  vi.useRealTimers();
});
/**
 * Moves the clock that phases and answer times are read from. No timer fires through it, so
 * whatever waits for one needs real time.
 */
const pass = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds);

/** Groups everybody: the host alone, Ana and Bo together, Cy alone. */
async function enter(times: Parameters<typeof startRooms>[1] = {}) {
  rooms = await startRooms({ isTriviaMode: true }, times);
  const { host, ana, bo } = await rooms.meet();
  const cy = rooms.person("cy000000");
  await cy.join();
  await host.ask("enableBreakoutRoom");
  // `myGid` names no existing group here, and the moves work all the same.
  await host.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "hostgrup" });
  await cy.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "cysgroup" });
  return { host, ana, bo, cy };
}

/**
 * The mode has to be set before the clock moves on, as `setMode` refuses a change once the phase
 * is no longer "getReady". A new game is at index 0 already, so `goTo(0)` changes nothing. After
 * 11 seconds the first question is asked, without which `reveal` would be refused.
 */
async function play(host: Person, triviaMode: TriviaMode = "Public") {
  await host.ask("startTrivia", { triviaStatus: true, participantstatus: true });
  await host.ask("startQuestion", { starttriviaquestionbank: questions });
  await host.ask("setTriviaMode", { triviaMode });
  await host.ask("startParticipantQuestionIndex", { startParticipantQuestionIndexStatus: 0 });
  pass(11_000);
}

async function reveal(host: Person) {
  await host.ask("startParticipantTime", { startParticipantTimeStatus: true });
  await host.ask("revealOptions", { revealOptionsStatus: true });
  // As long as `lead`: answers count from 300 ms after revealing, and an earlier click gets
  // NOT_NOW. After this, the clock stands exactly at the start of the answer time, so a following
  // `pass(1000)` makes an answer of 1000 ms.
  pass(300);
}

/**
 * Names a wrong person and a wrong group on purpose, since the server has to go by who sends it.
 * `answeredAt` is read at the call, so the click counts as made right now; the two question times
 * are the same in each answer and don't decide how long it took.
 */
const answer = (answerValue: AnswerLetter, questionId = 0) =>
  [
    "QuestionAnswerProducersByPeerIdGroupIdCase",
    {
      peerId: "somebody",
      peerName: "Somebody else",
      groupId: "hostgrup",
      answerValue,
      questionId,
      questionTime: "0:01",
      questionTotalTime: 1,
      answeredAt: Date.now(),
    },
  ] as const;
/**
 * Sends the wrong letter "D" on purpose: what players hear must come from the question's own
 * `correctOption`. As `send` hands back refusals, tests can also check that it comes too early.
 */
const tell = (host: Person) =>
  host.send("setParticipantCorrectAnswer", { participantCorrectAnswer: "D", groupBorderDisplayStatus: true });
const next = (host: Person, index: number) =>
  host.send("startParticipantQuestionIndex", { startParticipantQuestionIndexStatus: index });

it("judges the last answer of each group, and ranks by right answers, then by their time", async () => {
  const { host, ana, bo, cy } = await enter();
  await play(host);
  await reveal(host);
  // Both groups are right in the end: Cy's answers "A" after 1000 ms, while Ana's "B" is replaced
  // by Bo's "A" after 3000 ms. With one right answer each, the time decides, so the standings say
  // 1 second for the first place and 3 for the second.
  pass(1000);
  await ana.ask(...answer("B"));
  await cy.ask(...answer("A"));
  pass(2000);
  await bo.ask(...answer("A"));
  await expect
    .poll(() => ana.heard("QuestionAnswerProducersByPeerIdGroupId"))
    .toMatchObject([
      { answerValue: "B", peerId: ana.id },
      { answerValue: "A", peerId: bo.id, peerName: "Person bo000000" },
    ]);
  // One is Cy's own answer. Those of Ana and Bo stay in their group.
  expect(await cy.heard("QuestionAnswerProducersByPeerIdGroupId")).toHaveLength(1);

  // At 3000 of 5000 ms the time isn't up. The next 2000 ms bring it to its end, where telling is
  // allowed.
  expect(await tell(host)).toMatchObject({ errorCode: "NOT_NOW" });
  pass(2000);
  await tell(host);
  const told = await cy.hears("setParticipantCorrectAnswer");
  expect(told).toMatchObject({ participantCorrectAnswer: "A" });
  expect(Object.values(told.triviaQuestionAnswer)).toEqual(["A", "A"]);
  expect(await cy.hears("getLeaderboardData")).toMatchObject({
    leaderboardDataStatus: [
      { key: "cysgroup", value: { index: 1, correctAnswer: 1, totalQuestion: 1, answergiventime: 1 } },
      { value: { index: 2, correctAnswer: 1, answergiventime: 3, names: ["Person ana00000", "Person bo000000"] } },
    ],
  });

  await next(host, 1);
  await reveal(host);
  // Ana answers at 0 ms and Cy not at all, so her group has two right answers and his has one. His
  // results still have a row for the second question.
  await ana.ask(...answer("B", 1));
  pass(5000);
  await tell(host);
  await host.ask("participantLeaderboardStatus", { participantLeaderboardStatus: true });
  const { data } = await ana.ask("getLeaderboardData");
  expect(data).toMatchObject({
    LeaderboardDataStatus: [{ value: { index: 1, correctAnswer: 2 } }, { key: "cysgroup" }],
  });
  expect((await cy.ask("getCorrectAnswerDataCase")).data).toMatchObject({
    cysgroup: [{ selectedAnswer: "A", correctAnswer: "A", answerGivenTime: 1000 }, { selectedAnswer: "" }],
  });
  // A player gets the results of their own group and of no other, although the game has those of
  // two.
  expect(Object.keys((await cy.ask("getCorrectAnswerDataCase")).data as object)).toEqual(["cysgroup"]);
});

it("keeps in its results who has left, and the name of their group", async () => {
  const { host, ana, bo, cy } = await enter();
  await play(host);
  await reveal(host);
  await ana.ask(...answer("A"));
  await cy.ask(...answer("A"));
  pass(5000);
  await tell(host);
  for (const one of [bo, cy]) {
    // Forgets what came before, so that `hears` waits for the `peerClosed` of this person and
    // isn't satisfied by the one before.
    host.forget();
    one.socket.disconnect();
    await host.hears("peerClosed");
  }
  const late = rooms.person("late0000");
  await late.join();
  // Asking for the standings at this moment must not write the latecomer into the names of that
  // group. They show up below in a row of their own.
  await host.ask("getLeaderboardData"); // while the latecomer stands in a group that has answered
  await host.ask("addPeerToGroup", { peerId: late.id, gId: "newgroup" });
  const { LeaderboardDataStatus: rows } = (await host.ask("getLeaderboardData")).data as {
    LeaderboardDataStatus: { key: string; value: { groupName: string; names: string[] } }[];
  };
  // Both groups answered at the same moment of the faked clock, so they tie, and sorting leaves
  // tied rows in the order they had. The new group has no right answer and comes last.
  expect(rows.map(({ value }) => value.names.join())).toEqual([
    "Person ana00000,Person bo000000",
    "Person cy000000",
    "Person late0000",
  ]);
  // Cy's group has nobody left when the new one is made. If that took over its name, there would
  // be two different names for three rows.
  expect(new Set(rows.map(({ value }) => value.groupName)).size).toBe(3);
});

it("tells players nothing before its time, by notification or to who joins", async () => {
  const { host, ana } = await enter();
  await play(host);
  // Looks at both ways in which something could leak: all that Ana was told so far, and what a
  // newcomer is given on joining.
  const known = async (late: Person) => JSON.stringify([ana.told, await late.join()]);
  const early = await known(rooms.person("late0001"));
  expect(early).toContain("Question 1?");
  expect(early).not.toMatch(/one 1|Question 2|correctOption/);
  await reveal(host);
  const options = await known(rooms.person("late0002"));
  expect(options).toContain("one 1");
  expect(options).not.toMatch(/Question 2|one 2|correctOption|"correctAnswer"/);
  // The host gets the whole list back, right answers included, as they need it to lead on after a
  // reload.
  expect(await host.join()).toMatchObject({ triviaHostData: { starttriviaquestionbank: questions } });
});

describe("what the rules refuse", () => {
  it("answers out of time, out of the game and for other groups", async () => {
    const { host, ana, cy } = await enter();
    expect(await ana.send(...answer("A"))).toMatchObject({ errorCode: "NOT_PLAYING" });
    await play(host);
    expect(await ana.send(...answer("A"))).toMatchObject({ errorCode: "NOT_NOW" });
    await reveal(host);
    expect(await ana.send(...answer("C"))).toMatchObject({ errorCode: "MALFORMED" });
    expect(await ana.send(...answer("A", 1))).toMatchObject({ errorCode: "NOT_NOW" });
    expect(await host.send(...answer("A"))).toMatchObject({ errorCode: "NOT_PLAYING" });
    // The request names Cy, but it is Ana who stops playing. It counts for its sender, so that
    // nobody can take others out of the game; Cy isn't told anything and can still answer below,
    // if too late.
    await ana.ask("getParticipantTriviaStatus", { participantpeerid: cy.id });
    expect(await ana.send(...answer("A"))).toMatchObject({ errorCode: "NOT_PLAYING" });
    expect(await cy.heard("getParticipantTriviaStatus")).toEqual([]);
    // The clock stood at the start of the answer time, so this click comes at 6001 ms, past the
    // 5000 ms of the question and the `lastTick` that is allowed on top.
    pass(6001);
    expect(await cy.send(...answer("A"))).toMatchObject({ errorCode: "TIME_UP" });
  });

  it("steps that are not next, and steps of anyone but the trivia host", async () => {
    const { host, ana } = await enter();
    await play(host);
    expect(await next(ana, 1)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    expect(await next(host, 1)).toMatchObject({ errorCode: "NOT_NOW" });
    expect(await host.send("participantLeaderboardStatus", { participantLeaderboardStatus: true })).toMatchObject({
      errorCode: "NOT_NOW",
    });
    // A second list would put host and players on different questions, so `setQuestions` takes one
    // per game.
    expect(await host.send("startQuestion", { starttriviaquestionbank: questions })).toMatchObject({
      errorCode: "NOT_NOW",
    });
  });

  it("other groups, private words to them, and whatever would end the groups", async () => {
    const { host, ana, bo, cy } = await enter();
    await play(host);
    const move = { myGid: "anything", newGid: "cysgroup" };
    // While a game runs, neither a player may change groups nor the host end them, switch the
    // event to another kind or hand the game on. After it, the same `move` succeeds.
    for (const [who, request, payload] of [
      [ana, "changeGroup", move],
      [ana, "leaveGroup", { id: "cysgroup" }],
      [ana, "leaveAndCreateGroup", { ...move, newGid: "newgroup" }],
      [host, "disableBreakoutRoom"],
      [host, "switchEventManage", "normal"],
      [host, "makeTriviaHost", { peerId: ana.id, triviahostId: host.id }],
    ] as const)
      expect(await who.send(request, payload)).toMatchObject({ errorCode: "TRIVIA" });
    const to = ({ id: destId }: Person) => ({
      message: { id: `message to ${destId}`, text: "A?", textType: "text", destId, fileContentType: "" },
    });
    expect(await ana.send("sendPrivateMessage", to(cy))).toMatchObject({ errorCode: "TRIVIA" });
    // Bo is in Ana's group and the host doesn't play, so words to them give nothing away to
    // another group.
    for (const reader of [bo, host])
      expect(await ana.send("sendPrivateMessage", to(reader))).toMatchObject({ success: true });
    await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
    expect(await ana.send("changeGroup", move)).toMatchObject({ success: true });
  });

  it("results of a private game, and answers of an interview", async () => {
    const { host, ana } = await enter();
    await play(host, "Interview");
    await reveal(host);
    await ana.ask(...answer("A"));
    pass(5000);
    expect(await tell(host)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    // An interview goes on without telling the answer, once the time is up. Going to the second
    // question also counts the first one, which is why the host's standings below have a right
    // answer.
    expect(await next(host, 1)).toMatchObject({ success: true });
    expect(await host.hears("HostTriviaPlayerInformation")).toBeDefined();
    for (const request of ["getLeaderboardData", "getCorrectAnswerDataCase"] as const)
      expect(await ana.send(request)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    expect((await host.ask("getLeaderboardData")).data).toMatchObject({
      LeaderboardDataStatus: [{ value: { correctAnswer: 1 } }, { value: { correctAnswer: 0 } }],
    });
    expect(JSON.stringify(ana.told)).not.toMatch(/getLeaderboardData|correctAnswer/);
  });
});

it("shows the pictures of what was asked with its results, until the next game", async () => {
  const { host, ana } = await enter();
  // Asks the room itself whether Ana may see the options of each question by now, in the order of
  // the questions.
  const shown = () => {
    const { room } = rooms.runningEvents().personOf(ana.place);
    return questions.map(({ questionId }) => room.showsQuestion(questionId, true));
  };
  await play(host);
  expect(shown()).toEqual([false, false]);
  await reveal(host);
  pass(6000);
  await tell(host);
  await next(host, 1);
  expect(shown()).toEqual([true, false]);
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  expect(shown()).toEqual([true, false]);
  // The new game has the same questions, so what the last one showed must not carry over: their
  // options are hidden again until they are revealed.
  await play(host);
  expect(shown()).toEqual([false, false]);
});

it("tells its host who has answered while their connection was lost", async () => {
  const { host, ana } = await enter();
  await play(host);
  await reveal(host);
  await host.losesConnection();
  await ana.ask(...answer("A"));
  // Real time, in which news of the answer can go out while the host is away. What the host hears
  // after `forget` and `join` therefore comes from joining.
  await setTimeout(200);
  host.forget();
  await host.join();
  const { triviaPlayersAnswerCountObject: answered } = await host.hears("HostTriviaPlayerInformation");
  expect(Object.values(answered)).toEqual([1]);
});

it("goes on after a restart, and with another host when its own stays away", async () => {
  const { host, ana, bo, cy } = await enter({ graceAfterRestart: 1000, reload: 20 });
  await host.ask("makeTriviaHost", { peerId: bo.id, triviahostId: host.id });
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  await host.ask("changeGroup", { myGid: "anything", newGid: "cysgroup" });
  await play(bo);
  await reveal(bo);
  await ana.ask(...answer("A"));
  await bo.ask("startBrodcastAudio"); // something to keep
  // Bo, who leads, is the one who doesn't reconnect. When the grace time after the restart is
  // over, the game goes to the host, along with the questions and Bo's broadcast.
  await Promise.all([rooms.restart(), ana.reconnects(), host.reconnects(), cy.reconnects()]);
  expect(await ana.join()).toMatchObject({ triviaData: { groupAnswer: { answerValue: "A", peerId: ana.id } } });
  await cy.join();
  await host.join();
  expect(await host.hears("triviaHostData")).toEqual({ starttriviaquestionbank: questions });
  const { data } = await host.ask("getAllGroups");
  // Leading the game, the host is taken out of Cy's group, as whoever leads doesn't play. The end
  // of the game puts them back there.
  expect(data).toContainEqual(expect.objectContaining({ peers: [host.id] }));
  pass(5000);
  expect(await tell(host)).toMatchObject({ success: true });
  expect(await host.heard("peerBroadcastModeChanged")).toContainEqual({ peerId: host.id, status: true });
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  const { data: after } = await host.ask("getAllGroups");
  expect(after, "back where the game found them").toContainEqual(expect.objectContaining({ peers: [cy.id, host.id] }));
});

it("stays with its host through a reload, also from another window, and plays with who was away at its start", async () => {
  const { host, ana, bo, cy } = await enter();
  const guest = rooms.person("guest000", { token: guestToken });
  await guest.join();
  await play(host);
  // Ana stops playing and then leaves before the next game. Its start has to make her a player
  // again although she isn't there, or she would come back to a game without a part in it.
  await ana.ask("getParticipantTriviaStatus", { participantpeerid: ana.id });
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  ana.socket.disconnect();
  await bo.hears("peerClosed");
  await host.ask("makeTriviaHost", { peerId: guest.id, triviahostId: host.id });
  await play(guest);
  await guest.ask("startBrodcastAudio");
  ana.socket.connect();
  expect(await ana.join()).toMatchObject({ me: { triviaRole: TriviaRole.TriviaPlaying } });

  bo.forget();
  guest.socket.disconnect();
  await bo.hears("peerClosed");
  // There is no short `reload` in this test, so the guest's place is still kept for them when the
  // owner joins. The guest's second window, with the same token, gets the lead and the broadcast
  // at once.
  expect(await host.join(), "the owner doesn't take it").toMatchObject({ isTriviaHost: false });
  const other = rooms.person("guest111", { token: guestToken });
  expect(await other.join()).toMatchObject({ isTriviaHost: true, me: { isBroadcastMode: true } });
  expect(await reveal(other)).toBeUndefined();
  expect(await cy.hears("revealOptionsChanged")).toBeDefined();
});

it("stays with its host who goes on with their access code on another page", async () => {
  const { host, bo } = await enter();
  const laptop = rooms.person("laptop00", { accessCode: "good code" });
  await laptop.join();
  await host.ask("makeTriviaHost", { peerId: laptop.id, triviahostId: host.id });
  await play(laptop);
  // The laptop is still connected here. The same access code makes both pages one person, and the
  // lead goes to the page that came last.
  const phone = rooms.person("phone000", { accessCode: "good code" });
  expect(await phone.join()).toMatchObject({ isTriviaHost: true });
  expect(await reveal(phone)).toBeUndefined();
  expect(await bo.hears("revealOptionsChanged")).toBeDefined();
});

it("goes on with its host's other page when the first one stays away, and brings that back to their group", async () => {
  const { host, cy } = await enter({ reload: 20 });
  const [laptop, phone] = ["laptop00", "phone000"].map((id) => rooms.person(id, { token: guestToken })) as [
    Person,
    Person,
  ];
  await laptop.join();
  await laptop.ask("changeGroup", { myGid: "anything", newGid: "cysgroup" });
  await host.ask("makeTriviaHost", { peerId: laptop.id, triviahostId: host.id });
  await play(laptop);
  await phone.join();
  laptop.socket.disconnect();
  // `peerId` is the page that led until now, and `status` is meant for whoever gets the
  // notification: the phone leads from here on.
  expect(await phone.hears("setTriviaHostStatus")).toEqual({ peerId: laptop.id, status: true });
  expect(await reveal(phone)).toBeUndefined();
  await phone.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  // The laptop was taken from Cy's group when the game began. Its place there goes to the phone,
  // which led at the end.
  expect((await cy.join()).groups).toContainEqual(expect.objectContaining({ peers: [cy.id, phone.id] }));
});

it("is led on by a co-host until its host is back, whoever of them is there first", async () => {
  const { host, ana, bo } = await enter({ reload: 20 });
  await host.ask("makeCoHost", { peerId: ana.id });
  await play(host);
  host.socket.disconnect();
  expect(await ana.hears("setTriviaHostStatus")).toEqual({ peerId: host.id, status: true });
  // The owner's token alone isn't enough: on a mobile device they can't lead, so Ana keeps the
  // game.
  const phone = rooms.person("phone000", { token: hostToken, device: DeviceKind.Mobile });
  expect(await phone.join(), "no game can be led there").toMatchObject({ isTriviaHost: false });
  phone.socket.disconnect();
  await Promise.all([rooms.restart(), ...[ana, bo].map((one) => one.reconnects())]);
  for (const one of [ana, bo]) await one.join();
  host.socket.connect();
  expect(await host.join(), "also after a restart").toMatchObject({
    isTriviaHost: true,
    triviaHostData: { starttriviaquestionbank: questions },
  });
  // Giving the game back makes Ana a player again, not merely somebody who no longer leads.
  expect(await ana.isLetIn()).toMatchObject({ isTriviaHost: false, me: { triviaRole: TriviaRole.TriviaPlaying } });

  for (const { socket, id } of [ana, host]) {
    socket.disconnect();
    await expect.poll(() => bo.heard("peerClosed")).toContainEqual({ peerId: id });
  }
  // Longer than the 20 ms of `reload`, in real time, so that nobody is waited for any more. Ana
  // then comes first and leads, and the host still gets the game back on joining.
  await setTimeout(100);
  ana.socket.connect();
  expect(await ana.join()).toMatchObject({ isTriviaHost: true });
  host.socket.connect();
  expect(await host.join()).toMatchObject({ isTriviaHost: true });
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  const { data: groups } = await ana.ask("getAllGroups");
  expect(groups, "back where the game found her").toContainEqual(expect.objectContaining({ peers: [bo.id, ana.id] }));
});

it("gives back what it took from its host also when somebody else ends it", async () => {
  rooms = await startRooms({ isTriviaMode: true }, { reload: 20 });
  const { host, ana, bo } = await rooms.meet();
  await host.ask("makeCoHost", { peerId: ana.id });
  const groupId = (await host.join()).me?.iGroupId ?? null;
  const game = { triviaStatus: true, participantstatus: true };
  await host.ask("startTrivia", game);
  // Groups were off before. Beginning the game turns them on: Ana and Bo stay in the group that
  // all three shared, and the host gets one alone.
  expect((await bo.join()).groups).toMatchObject([{ id: groupId, peers: [ana.id, bo.id] }, { peers: [host.id] }]);
  host.socket.disconnect();
  await ana.hears("setTriviaHostStatus");
  bo.forget();
  await ana.ask("startTrivia", { ...game, triviaStatus: false });
  expect(await bo.hears("breakoutRoomStatusChanged")).toEqual({ status: false });
  host.socket.connect();
  // Ana was taken out of the group to lead and put back at the end, so she now comes after Bo. The
  // host was away then and is added last, on joining.
  expect((await host.join()).groups).toMatchObject([{ id: groupId, peers: [bo.id, ana.id, host.id] }]);
});

it.each([false, true])("leaves alone neither its host nor who came late, with groups before: %o", async (hadGroups) => {
  rooms = await startRooms({ isTriviaMode: true }, { groupNotice: 50 });
  const { host, ana, bo } = await rooms.meet();
  if (hadGroups) await host.ask("enableBreakoutRoom");
  await host.ask("updateLockLobbyStatus", true);
  await play(host);
  const late = rooms.person("late0000");
  await late.join();
  await host.ask("addPeersToGroup", { gId: null, peerIds: [late.id] });
  host.socket.disconnect();
  await ana.hears("peerClosed");
  const teacher = rooms.person("teacher0", { token: hostToken });
  // The lead and a group alone go to the owner's new page. Ana and Bo are in the first group, and
  // the latecomer who was let in has the second.
  expect(await teacher.join()).toMatchObject({ isTriviaHost: true, groups: [{}, {}, { peers: [teacher.id] }] });
  await teacher.ask("setListenAllStatus", { status: true }); // as after each question
  await teacher.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  await teacher.ask("setListenAllStatus", { status: false });
  expect(await ana.heard("listenAllStatusChanged"), "no word after the game").toEqual([
    { status: true },
    { status: false },
  ]);
  const groups = async () => (await ana.join()).groups?.map(({ peers }) => peers);
  // Polls, as the groups come together a while after the game's end. They do so in both cases, and
  // the next check shows that groups are on afterwards exactly when they were before.
  await expect.poll(groups).toEqual([[ana.id, bo.id, teacher.id, late.id]]);
  expect(await ana.join()).toMatchObject({ isBreakoutRoomEnabled: hadGroups, isLockUnlockGroupEnabled: true });
});

it.each([{ isTriviaMode: true }, { isWatchPartyMode: true }])(
  "begins while groups are about to be merged: %o",
  async (event) => {
    rooms = await startRooms(event);
    const { host, ana, bo } = await rooms.meet();
    await host.ask("enableBreakoutRoom");
    await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
    // The merge is announced but hasn't happened yet, so Bo is still in a group of their own when
    // the game begins.
    expect(await host.ask("disableBreakoutRoom")).toMatchObject({ startCooldown: true });
    if (event.isWatchPartyMode) await host.ask("switchEventManage", "trivia");
    await play(host);
    // Beginning doesn't wait for the merge and doesn't lose it either: Bo is back with Ana, and
    // then the host is taken out.
    expect((await ana.join()).groups).toMatchObject([{ peers: [ana.id, bo.id] }, { peers: [host.id] }]);
  },
);

it("is begun on the computer of who came by phone first", async () => {
  const { host } = await enter();
  const [phone, laptop] = [
    rooms.person("phone000", { token: guestToken, device: DeviceKind.Mobile }),
    rooms.person("laptop00", { token: guestToken }),
  ];
  await phone.join();
  await host.ask("makeTriviaHost", { peerId: phone.id, triviahostId: host.id });
  // Before a game begins, the lead moves to the computer of the same person as soon as it joins,
  // and the phone is told that it no longer has it.
  expect(await laptop.join()).toMatchObject({ isTriviaHost: true });
  expect((await phone.heard("setTriviaHostStatus")).at(-1)).toMatchObject({ status: false });
  await play(laptop);
  expect(await reveal(laptop)).toBeUndefined();
});

it("leaves its host alone also when somebody comes back who was in their group", async () => {
  const { host, ana, bo } = await enter();
  await ana.ask("changeGroup", { myGid: "anything", newGid: "hostgrup" });
  ana.socket.disconnect();
  await bo.hears("peerClosed");
  await play(host);
  ana.socket.connect();
  const { groups = [] } = await ana.join();
  // Ana was in this group when she left, but must not be put back there, as the host would no
  // longer be alone. The next check makes sure that she is in exactly one other group.
  expect(groups.find(({ id }) => id === "hostgrup")).toMatchObject({ peers: [host.id] });
  expect(groups.filter(({ peers }) => peers.includes(ana.id))).toHaveLength(1);
});

it("begins only when someone is there to play", async () => {
  rooms = await startRooms({ isTriviaMode: true });
  const host = rooms.person("host0000", { token: hostToken });
  await host.join();
  // The host doesn't play, so a host alone makes a game without players.
  expect(await host.send("startTrivia", { triviaStatus: true, participantstatus: true })).toMatchObject({
    error: "Please wait until someone joins the meeting.",
  });
});

it("tells who hosts the trivia which questions were drawn, until their game is over", async () => {
  const { host, ana } = await enter();
  const ids = { playVimoriaPanelQuestionIdArray: ["q1", "q2"] };
  expect(await ana.send("playVimoriaQuestionIdArray", ids)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  await host.ask("playVimoriaQuestionIdArray", ids);
  await play(host);
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  expect(await host.join()).toMatchObject(ids); // that game had other questions

  // The ids are the ones of the game before, and `triviaType` is what differs. So it is the drawn
  // questions whose game empties the list at its end, and the host alone hears of it.
  const drawn = questions.map((each) => ({ ...each, triviaType: "random" as const }));
  await host.ask("startTrivia", { triviaStatus: true, participantstatus: true });
  await host.ask("startQuestion", { starttriviaquestionbank: drawn });
  host.forget();
  await host.ask("startTrivia", { triviaStatus: false, participantstatus: false });
  expect(await host.heard("playVimoriaQuestionIdArrayChanged")).toEqual([{ playVimoriaPanelQuestionIdArray: [] }]);
  expect(await ana.heard("playVimoriaQuestionIdArrayChanged")).toEqual([]);
});

it("asks nobody who waits in a locked lobby, until they are let in", async () => {
  const { host } = await enter();
  await host.ask("updateLockLobbyStatus", true);
  const late = rooms.person("late0000");
  await late.join();
  await play(host);
  const { triviaData } = await late.join();
  expect(triviaData).toBeUndefined();
  // News of groups may reach the lobby, but nothing of the game, not even that it has begun.
  expect(late.told.filter(({ type }) => type !== "groupsChanged")).toEqual([]);
  expect(await late.send("getLeaderboardData")).toMatchObject({ errorCode: "WAITING" });
  await host.ask("addPeerToGroup", { peerId: late.id, gId: "lategrup" });
  // Once let in, they get the question that is being asked. The one to come is null, which tells
  // how many there are but not what it says.
  expect((await late.isLetIn()).triviaData?.AllQuestionObj).toMatchObject([{ questionText: "Question 1?" }, null]);
});
