/*
 * Describes the room's settings as plain data that a list of switches can draw without knowing any
 * of them. Two functions build the descriptions for a given room client, one for entry and groups,
 * one for sound and video. Each entry holds functions instead of values, so the room is read anew
 * whenever they are called, and the entries themselves can be built once and kept. Setting a value
 * only asks the room; its state tells what came of it.
 */
import { EventKind, isOn } from "../../../protocol/enumerations.ts";
import { hasSoundSwitch } from "../../../protocol/event-kinds.ts";
import { isInStudio } from "../page/room-screen.ts";
import type { RoomClient } from "../room-client.ts";

/** A setting of the room with two answers. */
export interface RoomSwitch {
  title: string;
  /** The answers, with the one for on first. */
  answers: readonly [on: string, off: string];
  /**
   * Reads the room's present state, not the last press.
   */
  isOn: () => boolean;
  set: (on: boolean) => Promise<void>;
  /**
   * A switch without this function is shown.
   */
  isShown?: () => boolean;
  /** Why it can't be changed now, or empty. */
  obstacle?: () => string;
}

const enabled = ["Enable", "Disabled"] as const;

/** Settings for who comes in, and what groups may do. */
export function groupSwitches(room: RoomClient): RoomSwitch[] {
  // Shared by the settings that mean nothing without groups. The empty string stands for no
  // obstacle, so callers can test it as false.
  const needsGroups = () => (room.Event_isBreakoutRoomEnabled ? "" : "First enable groups to use this feature.");
  return [
    {
      title: "Lobby",
      answers: ["Lock", "Unlock"],
      isShown: () => !isOn(room.ME_event?.isTournamentMode),
      isOn: () => room.ME_lockLobby,
      set: (on) => room.lockLobby(on),
    },
    {
      title: "Groups",
      answers: enabled,
      // Only this switch is hidden in a studio; the three below have no such condition.
      isShown: () => room.Event_mode !== EventKind.Studio,
      isOn: () => room.Event_isBreakoutRoomEnabled,
      set: (on) => (on ? room.enableBreakoutRoom() : room.disableBreakoutRoom()),
      // Blocks both directions while the cooldown lasts, not only switching off.
      obstacle: () => (room.Event_isDisableGroupsOnCooldown ? "Feature is on cooldown." : ""),
    },
    {
      title: "Lock/Unlock Group",
      answers: enabled,
      isOn: () => room.Event_isLockUnlockGroupEnabled,
      set: (on) => room.lockUnlockGroupFeatureToggle(on),
      // The cooldown is named first. Only without one does the missing of groups count, so a
      // person reads one reason at a time.
      obstacle: () =>
        room.Event_isDisableGroupLockUnlockOnCooldown ? "Groups are being unlocked. Wait a moment." : needsGroups(),
    },
    {
      title: "Private Video",
      answers: enabled,
      isOn: () => room.Event_isPrivateVideoEnabled,
      set: (on) => room.privateVideoFeatureToggle(on),
      obstacle: needsGroups,
    },
    {
      title: "Private Screen Share",
      answers: enabled,
      isOn: () => room.Event_isPrivateScreenShareEnabled,
      set: (on) => room.privateScreenShareFeatureToggle(on),
      obstacle: needsGroups,
    },
  ];
}

/** Settings for who is heard and seen. */
export function mediaSwitches(room: RoomClient): RoomSwitch[] {
  return [
    {
      title: "Mute All",
      answers: ["Yes", "No"],
      isOn: () => room.Event_isMutedAll,
      // On and off are separate requests of the room, so the boolean picks the method. Switching
      // off lets people unmute themselves, as the name of the call says.
      set: (on) => (on ? room.muteAll() : room.allowToUnmuteAll()),
    },
    {
      title: "Disable All Video",
      answers: ["Yes", "No"],
      isOn: () => room.Event_isVideoDisabledAll,
      set: (on) => (on ? room.disableAllVideo() : room.allowToEnableAllVideo()),
    },
    {
      title: "Listen All",
      answers: enabled,
      isShown: () => hasSoundSwitch(room.Event_mode, "listenAll"),
      isOn: () => room.Event_isListenAll,
      set: (on) => (on ? room.enableListenAll() : room.disableListenAll()),
    },
    {
      title: "Listen All for Host Only",
      answers: enabled,
      isShown: () => hasSoundSwitch(room.Event_mode, "hostsListenAll"),
      isOn: () => room.Event_isHostOnlyListenAll,
      set: (on) => (on ? room.enableHostOnlyListenAll() : room.disableHostOnlyListenAll()),
    },
    {
      title: "Announcement",
      answers: enabled,
      isShown: () => hasSoundSwitch(room.Event_mode, "announcement") && !isInStudio(room) && !room.isTriviaRunning,
      isOn: () => room.ME_me?.isBroadcastMode ?? false,
      set: (on) => (on ? room.startBroadcast() : room.stopBroadcast()),
    },
  ];
}
