import type { RoomClient } from "../room-client.ts";

type Place = Pick<RoomClient, "GS_Groups" | "GS_myGroupId" | "GS_isMeInPanelGroup" | "Event_isBreakoutRoomEnabled">;

/** Who is let in comes into my group, but not onto the stage, and not into a group that I have locked. */
export function getsOwnGroup({ GS_Groups, GS_myGroupId, GS_isMeInPanelGroup, Event_isBreakoutRoomEnabled }: Place) {
  const mine = GS_Groups.find(({ id }) => id === GS_myGroupId);
  return !mine || GS_isMeInPanelGroup || (Event_isBreakoutRoomEnabled && mine.lockStatus);
}
