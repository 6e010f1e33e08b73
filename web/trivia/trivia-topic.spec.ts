/*
 * Runs the trivia topic against a room fixture, with events told one by one or with whole
 * snapshots, and reads the outcome from the services that pages use. The cases cover a game's
 * start, its end and the next game, then coming back during a game, and last a host's preparation
 * that is kept and restored. Within a case, each step builds on the state that the one before has
 * left.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { TriviaRole } from "../../protocol/enumerations.ts";
import { ChatService } from "../chat/chat-service.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { group, idOf, peer, roomWith } from "../room/room-fixture.ts";
import { TriviaService } from "./trivia-service.ts";

it("gives a player the whole window as the game begins, and the own group's results after it, wherever they go", () => {
  const { room, tell } = roomWith("Ana");
  const chat = TestBed.inject(ChatService);
  // Puts me into a single group of this name, so that a second call with another name is a move
  // between groups.
  const standIn = (name: string) => {
    room.GS_Groups = [group(name, ["me", "Ana"])];
    room.updateGroupsDetails();
  };
  const playing = { name: "Nora", triviaRole: TriviaRole.TriviaPlaying, isShowTriviaDialog: true };
  standIn("one");
  chat.openEveryOnePanel();
  chat.openChat({ peerId: idOf("Ana"), name: "Ana" });
  tell("startTrivia", { ...playing, triviaStatus: true, startedAt: 1 });
  expect(chat.openChats).toEqual([]);

  tell("participantLeaderboardStatusChanged", { participantLeaderboardStatus: true });
  // With this flag set, the stop that follows leaves the standings open and shows no notice.
  tell("getbacktoMainmenuStatusChanged", { backToMainMenuStatus: true });
  tell("startTrivia", { ...playing, triviaStatus: false, startedAt: 1 });
  standIn("two");
  // The stop has fixed the team as "one", so the move to "two" doesn't change whose results are
  // mine.
  expect(room.myTeamId).toBe(idOf("one"));
  // Another start time means another game, so the fixed team is forgotten and the present group
  // counts again.
  tell("startTrivia", { ...playing, triviaStatus: true, startedAt: 2 });
  expect(room.myTeamId).toBe(idOf("two"));
});

it("leads who was away to the next question, and lets them read the final standings", () => {
  const { socket } = roomWith("Ana");
  const [topics, trivia] = [TestBed.inject(RoomTopics), TestBed.inject(TriviaService)];
  // In Public mode each snapshot of a running game loads the standings, so the socket needs an
  // answer ready.
  socket.answers.getLeaderboardData = { LeaderboardDataStatus: [], leftPlayersDataStatus: [] };
  const me = peer("me", { triviaRole: TriviaRole.TriviaPlaying });
  const comeBack = (index: number, isOver = false) =>
    topics.applySnapshot({
      me,
      isTriviaRunning: true,
      triviaData: {
        triviaMode: "Public",
        startParticipantQuestionIndexStatus: index,
        participantLeaderboardStatus: isOver,
        streamParticipantStatus: false,
        AllQuestionObj: [null, null],
        participantCorrectAnswer: "",
        startedAt: 1,
        answersFrom: null,
        groupAnswer: null,
      },
    });
  comeBack(0);
  trivia.TS_showpanel = "leaderboard";
  // The same index again is no new question, so the panel that the player has opened stays.
  comeBack(0);
  expect(trivia.TS_showpanel).toBe("leaderboard");
  comeBack(1);
  expect(trivia.TS_showpanel).toBe("starttriviapanel");

  // The standings are on view when the connection is lost, so the end that the next snapshot
  // reveals stops the game without clearing it.
  comeBack(1, true);
  topics.applySnapshot({ me, isTriviaRunning: false });
  expect(trivia).toMatchObject({ TS_isTriviaStatus: false, TS_viewLeaderboardValue: true });
});

it("finds a test that the room has already ready to start after a reload", () => {
  roomWith("Ana");
  const [topics, trivia] = [TestBed.inject(RoomTopics), TestBed.inject(TriviaService)];
  // Keeps a preparation, spoils the state as a reload would, restores it and returns the panel
  // that is then open.
  const prepare = (isOnItsWay: boolean) => {
    trivia.TS_showpanel = "campustriviaquestionreadypannel";
    trivia.preparedTimes = [30_000, 60_000];
    trivia.TS_preparingCampusTriviaQuestion = isOnItsWay;
    const kept = topics.keep();
    trivia.TS_showpanel = "triviamainpanel";
    trivia.preparedTimes = [];
    trivia.TS_triviaHostPanel = false; // as another event has left it
    topics.restore(kept);
    expect(trivia.TS_triviaHostPanel).toBe(true);
    return trivia.TS_showpanel;
  };
  expect(prepare(false)).toBe("campustriviaquestionreadypannel");
  expect(trivia.preparedTimes).toEqual([30_000, 60_000]);
  // A question still on its way when the state was kept can't be waited for afterwards, so the
  // main panel opens.
  expect(prepare(true)).toBe("mainpanel");
});
