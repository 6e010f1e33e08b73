import { EventKind } from "../../../protocol/enumerations.ts";
import type { RoomClient } from "../room-client.ts";

type AudioMode = Pick<
  RoomClient,
  | "Event_mode"
  | "Event_isListenAll"
  | "Event_isHostOnlyListenAll"
  | "Event_isBreakoutRoomEnabled"
  | "Event_micPeerId"
  | "GS_isMeInPanelGroup"
  | "ME_me"
>;

/** Who hears whom in a conference, for me. Other rooms don't say it. */
export function audioModeText(room: AudioMode) {
  const me = room.ME_me;
  if (room.Event_mode !== EventKind.Conference || !me) return "";
  if (!me.isHost && !me.isCoHost) {
    if (room.GS_isMeInPanelGroup) return "Everyone can hear you. You are on the stage.";
    if (room.Event_micPeerId === me.id) return "Everyone can hear you. You have the mic.";
  }
  if (room.Event_isListenAll) return "Everyone hears everyone.";
  const heard = room.Event_isBreakoutRoomEnabled ? "the stage and their group" : "only the stage";
  const host = room.Event_isHostOnlyListenAll ? "Host hears everyone." : "Host cannot hear all.";
  return `Everyone hears ${heard}. ${host}`;
}
