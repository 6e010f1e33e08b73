import { EventKind } from "../../../protocol/enumerations.ts";
import { hasOpenStage } from "../../../protocol/event-kinds.ts";
import { isAdmitted, isInStudio } from "../page/room-screen.ts";
import type { RoomClient } from "../room-client.ts";
import type { ViewActions } from "./view-actions.ts";

/** A control of the bar, or a line of its More menu, with one action. */
export interface BarItem {
  icon: string;
  caption: string;
  isShown: () => boolean;
  press: () => unknown;
  /** What it is for, where the caption doesn't say so. */
  hint?: string;
  /** For toggles. */
  isOn?: () => boolean;
  count?: () => number;
  /** Whether the counted people wait for an answer. */
  isWaiting?: boolean;
  /** Something new, shown instead of the caption. */
  news?: () => string;
  /** Whether others see what it has started, or soon will. */
  isOnAir?: () => boolean;
  isBusy?: () => boolean;
  /** Further actions, behind an arrow at its corner. */
  more?: Pick<BarItem, "caption" | "press">[];
}

/** What stands below "Video Share Settings", wherever that leads there. */
export const videoHint = "Your songs and videos";

/** Keeps a control as it was while a lost connection comes back, as nobody knows my place in the room then. */
export function steady(room: Pick<RoomClient, "status">, isShown: () => boolean) {
  let wasShown = false;
  return () => {
    if (room.status !== "reconnecting") wasShown = isShown();
    return wasShown;
  };
}

export const steadyItems = (room: Pick<RoomClient, "status">, items: BarItem[]) =>
  items.map((item) => ({ ...item, isShown: steady(room, item.isShown) }));

/** The bar's left end: how I look at the room. */
export function viewItems(actions: ViewActions): BarItem[] {
  const room = actions.roomClient;
  return [
    {
      icon: "zoom_out_map",
      caption: "Bird's Eye View",
      isShown: () => isAdmitted(room) && !isInStudio(room),
      isOn: () => room.resetViewEnable,
      press: () => actions.birdsEyeViewClicked(),
    },
    {
      icon: "center_focus_strong",
      caption: "My Group View",
      isShown: () =>
        isAdmitted(room) &&
        !isInStudio(room) &&
        (room.Event_mode !== EventKind.Conference || (room.Event_isBreakoutRoomEnabled && !room.GS_isMeInPanelGroup)),
      isOn: () => room.myGroupViewEnable,
      press: () => actions.fitMyGroupClicked(),
    },
  ];
}

/** The bar's right end: groups and people. */
export function peopleItems(actions: ViewActions): BarItem[] {
  const room = actions.roomClient;
  return [
    {
      icon: "group_add",
      caption: "New group",
      isShown: () => mayMakeGroup(room),
      press: () => actions.createGroup(),
    },
    {
      icon: "co_present",
      caption: "Go to stage",
      isShown: () =>
        room.GS_myGroupId !== null && hasOpenStage(room.Event_mode) && room.isHostOrCoHost && !room.GS_isMeInPanelGroup,
      press: () => actions.gotoStage(),
    },
    {
      icon: "step_out",
      caption: "Leave stage",
      isShown: () =>
        room.GS_isMeInPanelGroup && hasOpenStage(room.Event_mode) && !room.ME_me?.isCricketStudioBroadcaster,
      press: () => actions.createGroup(),
    },
    {
      icon: "group",
      caption: "Attendees",
      isShown: () => isAdmitted(room),
      isOn: () => room.ME_expandLobby && room.ME_toggleAttendeesList,
      count: () => room.GS_groupedPeers.length + (room.GS_myGroupId ? 1 : 0),
      press: () => actions.toggleAttendees(),
    },
    {
      icon: "meeting_room",
      caption: "Lobby",
      isShown: () => !room.isGamingTournamentEvent,
      isOn: () => room.ME_expandLobby && !room.ME_toggleAttendeesList,
      count: () =>
        room.isHostOrCoHost && room.status === "connected" ? getLobbyCount(room, room.GS_nonGroupedPeers.length) : 0,
      isWaiting: true,
      press: () => actions.toggleLobby(),
    },
  ];
}

/** The number of people in the lobby. While I am in no group, I wait, too. */
export const getLobbyCount = ({ ME_me, GS_myGroupId }: Pick<RoomClient, "ME_me" | "GS_myGroupId">, others: number) =>
  ME_me && !GS_myGroupId ? others + 1 : others;

function mayMakeGroup(room: RoomClient) {
  const { Event_mode: mode, Event_isBreakoutRoomEnabled: hasGroups, GS_isMeInPanelGroup: onStage, ME_me: me } = room;
  const isAlone = room.GS_myGroupId !== null && !room.GS_myGroupPeers.length;
  if (isAlone || !isAdmitted(room) || (room.isTriviaRunning && !room.isHostOrCoHost)) return false;
  if (mode === EventKind.Conference) return hasGroups || onStage;
  if (mode === EventKind.Studio && (me?.isCricketStudioBroadcaster || me?.isStudioActor)) return false;
  return hasGroups || mode === EventKind.WatchParty;
}
