import { EventKind } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";

const modesWithOwnStageView: EventKind[] = [EventKind.Webinar, EventKind.Studio];

export interface GridRoom {
  mode: EventKind;
  isBreakoutRoomEnabled: boolean;
  myGroupId: string | null;
  /** Who has a tile: the known participants and me. */
  isKnown: (peerId: string) => boolean;
}

/** The cells of the group grid in their order, each as the id of its group: one for each member, one for a group that hides its members. */
export function groupGridCells(groups: readonly GroupRecord[], room: GridRoom) {
  const hidesStage =
    modesWithOwnStageView.includes(room.mode) || (room.mode === EventKind.Conference && room.isBreakoutRoomEnabled);
  return groups.flatMap((group) => {
    if (group.isPanelGroup && hidesStage) return [];
    if (group.isAnonymous && group.id !== room.myGroupId) return [group.id];
    return group.peers.filter(room.isKnown).map(() => group.id);
  });
}
