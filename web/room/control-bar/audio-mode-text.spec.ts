/*
 * Lays each row's room fields and role over a conference with everything switched off, and
 * compares the whole sentence. The countdown is passed in each case, so the rows also show that it
 * only appears in trivia while everyone hears everyone.
 */
import { expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { LocalPeer } from "../client/local-peer.ts";
import { peer } from "../room-fixture.ts";
import { audioModeText } from "./audio-mode-text.ts";

/**
 * Nora is broadcasting here, which matters only in the trivia rows, as conference texts don't look
 * at her.
 */
const conference = {
  Event_mode: EventKind.Conference as EventKind,
  Event_isListenAll: false,
  Event_isHostOnlyListenAll: false,
  Event_isBreakoutRoomEnabled: false,
  Event_micPeerId: null as string | null,
  GS_isMeInPanelGroup: false,
  PS_hostPeer: null,
  PS_triviaHostPeer: peer("Nora", { isBroadcastMode: true }),
  TS_isCampusTriviaMode: false,
};
const trivia = { Event_mode: EventKind.Trivia };
/**
 * Rows with this role expect the text about the whole room even on the stage, where others read
 * that everyone can hear them.
 */
const host = { isHost: true };

it.each([
  [{ Event_mode: EventKind.Normal }, host, ""],
  [{ Event_isListenAll: true }, host, "Everyone hears everyone."],
  [
    { Event_isBreakoutRoomEnabled: true, Event_isHostOnlyListenAll: true },
    host,
    "Everyone hears the stage and their group. Host hears everyone.",
  ],
  [{}, host, "Everyone hears only the stage. Host cannot hear all."],
  [{ GS_isMeInPanelGroup: true }, host, "Everyone hears only the stage. Host cannot hear all."],
  [{ GS_isMeInPanelGroup: true, Event_isListenAll: true }, {}, "Everyone can hear you. You are on the stage."],
  [{ Event_micPeerId: "aaaaaaaa" }, {}, "Everyone can hear you. You have the mic."],
  [{ ...trivia, Event_isListenAll: true }, {}, "Everyone hears everyone in 3 second"],
  [{ ...trivia, Event_isHostOnlyListenAll: true }, {}, "Everyone hears the Host and their group. Host hears everyone."],
  [trivia, {}, "Host and Group audio only."],
  [trivia, { isTriviaHost: true, isBroadcastMode: true }, "Everyone hears you and their group."],
  [trivia, { isTriviaHost: true }, "Group audio only"],
  [{ ...trivia, PS_triviaHostPeer: null }, {}, ""],
])("%j with %j says %j", (room, role, text) => {
  // The id has to equal the one in the row about the mic, since the text compares the two.
  const me = Object.assign(new LocalPeer("aaaaaaaa", "Ana"), role);
  expect(audioModeText({ ...conference, ...room, ME_me: me }, " in 3 second")).toBe(text);
});
