/*
 * Checks which subject holds the one side panel as lobby, attendees and chats open in turn, and
 * how much width it takes from the stage. The lobby's state is read from the panel itself, so
 * opening a chat closes it without a further call.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { ChatService } from "../../chat/chat-service.ts";
import { roomWith } from "../room-fixture.ts";
import { SidePanel } from "./side-panel.ts";

it("belongs to the panel opened last", () => {
  const { room } = roomWith("Ana");
  const [panel, chat] = [TestBed.inject(SidePanel), TestBed.inject(ChatService)];
  const titles = () => chat.openChats.map(({ title, collapse }) => (collapse ? `${title}, folded` : title));

  room.ME_toggleLobby();
  chat.openEveryOnePanel();
  expect([panel.shown, room.ME_expandLobby]).toEqual(["chat", false]);
  room.ME_toggleLobby();
  expect([panel.shown, titles()]).toEqual(["people", []]);

  chat.openGroupOnePanel();
  room.ME_toggleAttendees();
  expect([panel.shown, titles()]).toEqual(["people", ["Group Chat, folded"]]);
  room.ME_toggleAttendees();
  // Folding a chat that is already folded opens it again, which brings the panel back to the chat.
  for (const folded of chat.openChats) chat.fold(folded);
  expect([panel.shown, titles()]).toEqual(["chat", ["Group Chat"]]);
  panel.makeWay();
  expect([panel.shown, titles()]).toEqual([null, ["Group Chat, folded"]]);
});

it.each([
  ["beside the stage", 1416, 364],
  ["beside the stage", 804, 364],
  ["over the window", 803, 0],
  ["over the window", 374, 0],
])("stands %s in a room %i pixels wide", (_, width, taken) => {
  const panel = TestBed.inject(SidePanel);
  // People need 352 + 12 + 440 = 804 pixels, so 803 leaves the stage one too few and nothing is
  // taken.
  panel.roomWidth = width;
  expect(panel.taken).toBe(0);
  panel.show("people");
  expect(panel.taken).toBe(taken);
});
