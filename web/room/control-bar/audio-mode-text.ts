/*
 * Picks a sentence by the event's mode and then by the first condition that holds, so the order of
 * the checks decides which fact is told when several are true. It only reads the room and keeps
 * nothing, so it can be called on every redraw.
 */
import { EventKind } from "../../../protocol/enumerations.ts";
import { leads } from "../../../protocol/room/rules.ts";
import type { LocalPeer } from "../client/local-peer.ts";
import type { RoomClient } from "../room-client.ts";

/**
 * Any object with these fields will do, so tests need no whole room client.
 */
type AudioMode = Pick<
  RoomClient,
  | "Event_mode"
  | "Event_isListenAll"
  | "Event_isHostOnlyListenAll"
  | "Event_isBreakoutRoomEnabled"
  | "Event_micPeerId"
  | "GS_isMeInPanelGroup"
  | "PS_hostPeer"
  | "PS_triviaHostPeer"
  | "TS_isCampusTriviaMode"
  | "ME_me"
>;

/** Who hears whom, in words for me. Only for conferences and trivia. */
export function audioModeText(room: AudioMode, listenAllCountdown = "") {
  if (!room.ME_me) return "";
  if (room.Event_mode === EventKind.Conference) return conferenceText(room, room.ME_me);
  return room.Event_mode === EventKind.Trivia ? triviaText(room, room.ME_me, listenAllCountdown) : "";
}

function triviaText(room: AudioMode, me: LocalPeer, countdown: string) {
  if (room.Event_isListenAll) return `Everyone hears everyone${countdown}`;
  const hostHearsAll = room.Event_isHostOnlyListenAll;
  // This comes before the speaker is looked up, so a broadcasting trivia host gets a text even if
  // the room lists no host.
  if (me.isTriviaHost && me.isBroadcastMode)
    return `Everyone hears you and their group.${hostHearsAll ? " You hear everyone." : ""}`;
  const speaker = room.TS_isCampusTriviaMode ? room.PS_hostPeer : room.PS_triviaHostPeer;
  // Only others need a speaker. A trivia host who isn't broadcasting goes on to the group texts
  // below.
  if (!me.isTriviaHost && !speaker) return "";
  if (!me.isTriviaHost && speaker?.isBroadcastMode)
    return hostHearsAll
      ? "Everyone hears the Host and their group. Host hears everyone."
      : "Host and Group audio only.";
  return hostHearsAll ? "Group audio only. Host hears everyone." : "Group audio only";
}

function conferenceText(room: AudioMode, me: LocalPeer) {
  // Whoever leads skips the personal texts and reads about the whole room, even while on the
  // stage.
  if (!leads(me)) {
    if (room.GS_isMeInPanelGroup) return "Everyone can hear you. You are on the stage.";
    if (room.Event_micPeerId === me.id) return "Everyone can hear you. You have the mic.";
  }
  if (room.Event_isListenAll) return "Everyone hears everyone.";
  const heard = room.Event_isBreakoutRoomEnabled ? "the stage and their group" : "only the stage";
  const host = room.Event_isHostOnlyListenAll ? "Host hears everyone." : "Host cannot hear all.";
  return `Everyone hears ${heard}. ${host}`;
}
