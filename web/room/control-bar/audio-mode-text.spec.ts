import { expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { LocalPeer } from "../client/local-peer.ts";
import { audioModeText } from "./audio-mode-text.ts";

const conference = {
  Event_mode: EventKind.Conference as EventKind,
  Event_isListenAll: false,
  Event_isHostOnlyListenAll: false,
  Event_isBreakoutRoomEnabled: false,
  Event_micPeerId: null as string | null,
  GS_isMeInPanelGroup: false,
};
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
])("%j with %j says %j", (room, role, text) => {
  const me = Object.assign(new LocalPeer("aaaaaaaa", "Ana"), role);
  expect(audioModeText({ ...conference, ...room, ME_me: me })).toBe(text);
});
