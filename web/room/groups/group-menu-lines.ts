/*
 * Decides from a group and the room's state which actions a menu offers, with their icons and
 * labels. My own group and others get different lines, and hosts get one more at the end of
 * either. Nothing is run or changed here: the caller maps each `run` to a call.
 */
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import type { RoomClient } from "../room-client.ts";

export type GroupAction = "toggleLock" | "startGroup" | "join" | "ask" | "withdraw" | "toggleAnonymous";

export interface GroupMenuLine {
  run: GroupAction;
  icon: string;
  label: string;
}

/**
 * Just the fields that are read, so that a test can pass a plain object.
 */
type Room = Pick<
  RoomClient,
  | "GS_myGroupId"
  | "GS_myGroupPeers"
  | "GS_groupsJoinRequestStatus"
  | "reqGrpId"
  | "Event_isLockUnlockGroupEnabled"
  | "isHostOrCoHost"
>;

/** What a group's menu offers now. */
export function groupMenuLines(group: GroupRecord, room: Room): GroupMenuLine[] {
  const isMine = group.id === room.GS_myGroupId;
  const lines = isMine ? linesInside(group, room) : linesOutside(group, room);
  // Pushing is fine, as both functions build a new array at each call.
  if (room.isHostOrCoHost)
    lines.push({
      run: "toggleAnonymous",
      icon: group.isAnonymous ? "visibility" : "visibility_off",
      label: group.isAnonymous ? "Remove Anonymous" : "Make Group Anonymous",
    });
  return lines;
}

function linesInside({ lockStatus }: GroupRecord, room: Room): GroupMenuLine[] {
  const lines: GroupMenuLine[] = [];
  // A locked group keeps this line even when locking is switched off, so that it can still be
  // unlocked.
  if (room.Event_isLockUnlockGroupEnabled || lockStatus)
    lines.push({
      run: "toggleLock",
      icon: lockStatus ? "lock_open_right" : "lock",
      label: lockStatus ? "Unlock Group" : "Lock Group",
    });
  if (room.GS_myGroupPeers.length) lines.push({ run: "startGroup", icon: "group_add", label: "Create Group" });
  return lines;
}

function linesOutside({ id, lockStatus }: GroupRecord, room: Room): GroupMenuLine[] {
  if (!lockStatus) return [{ run: "join", icon: "login", label: "Join Group" }];
  // A group that was never asked has no entry. It must become false, as undefined would differ
  // from `isTracked` below and hide the request line.
  const hasAsked = room.GS_groupsJoinRequestStatus[id] ?? false;
  const isTracked = room.reqGrpId === id;
  if (hasAsked !== isTracked) return []; // its answer isn't there yet
  return hasAsked
    ? [{ run: "withdraw", icon: "close", label: "Cancel join group request" }]
    : [{ run: "ask", icon: "back_hand", label: "Request to Join Group" }];
}
