import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { TriviaRole } from "../../protocol/enumerations.ts";
import { ChatService } from "../chat/chat-service.ts";
import { group, idOf, roomWith } from "../room/room-fixture.ts";

it("gives a player the whole window as the game begins, and the own group's results after it, wherever they go", () => {
  const { room, tell } = roomWith("Ana");
  const chat = TestBed.inject(ChatService);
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
  tell("getbacktoMainmenuStatusChanged", { backToMainMenuStatus: true });
  tell("startTrivia", { ...playing, triviaStatus: false, startedAt: 1 });
  standIn("two");
  expect(room.TS_myTeamId).toBe(idOf("one"));
  tell("startTrivia", { ...playing, triviaStatus: true, startedAt: 2 });
  expect(room.TS_myTeamId).toBe(idOf("two"));
});
