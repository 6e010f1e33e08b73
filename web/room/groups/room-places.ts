import { EventKind } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { isInStudio } from "../page/room-screen.ts";
import type { RoomClient } from "../room-client.ts";
import type { Person } from "../tiles/person-tile.ts";

export type Places = Pick<
  RoomClient,
  | "Event_mode"
  | "Event_isBreakoutRoomEnabled"
  | "GS_Groups"
  | "GS_panelGroupPeers"
  | "GS_nonPanelGroupPeers"
  | "GS_isMeInPanelGroup"
  | "GS_myGroupId"
  | "GS_triviahostGroupId"
  | "isTriviaRunning"
  | "ME_me"
>;

/** Whether there are so many people that only those in sight get a tile. */
export const isCrowd = (people: readonly unknown[]) => people.length > 100;

/** People on the stage, who speak to everybody. */
export const peopleOnStage = (room: Places): Person[] =>
  room.GS_isMeInPanelGroup ? [...room.GS_panelGroupPeers, null] : room.GS_panelGroupPeers;

/** The people whom a webinar shows: its stage, and those in the audience who speak or share something. */
export const speakersOf = (room: Places & Pick<RoomClient, "Event_micPeerId">): Person[] => [
  ...peopleOnStage(room),
  ...room.GS_nonPanelGroupPeers.filter(
    (guest) => guest.id === room.Event_micPeerId || guest.isProducingAudio || guest.isSharingScreen,
  ),
];

/** Everybody else who was let in. */
export const peopleBeforeStage = (room: Places): Person[] =>
  room.GS_isMeInPanelGroup || !room.ME_me ? room.GS_nonPanelGroupPeers : [...room.GS_nonPanelGroupPeers, null];

/** The people beside a studio's programme: on the stage only others of the stage, in the audience only the audience. */
export const peopleBesideProgramme = (room: Places): Person[] =>
  room.GS_isMeInPanelGroup ? peopleOnStage(room) : peopleBeforeStage(room);

/** Whether groups matter. The audience of a conference without groups is one crowd. */
export const areInGroups = ({ Event_isBreakoutRoomEnabled, Event_mode, GS_Groups }: Places) =>
  Event_isBreakoutRoomEnabled || (Event_mode !== EventKind.Conference && groundOf(GS_Groups).length > 1);

/** Windows in which groups are cards, one below the other. */
export const narrow = "(max-width: 819px)";

/** Whether I can walk between groups. Nothing leads back onto a studio's stage, so there is no way off it either. */
export const mayWalk = (room: Places & Pick<RoomClient, "areGroupsInUse">) =>
  areInGroups(room) && room.areGroupsInUse && !isInStudio(room);

export function groupsInGrid(room: Places): GroupRecord[] {
  const ground = groupsToJoin(room);
  const [first] = ground;
  return areInGroups(room) || !first ? ground : [{ ...first, peers: ground.flatMap(({ peers }) => peers) }];
}

/** The groups that can be joined, without the stage and the host of a running game who is alone. */
export const groupsToJoin = (room: Places) => groundOf(filterGroupsByMode(room));

const groundOf = (groups: readonly GroupRecord[]) => groups.filter(({ isPanelGroup }) => !isPanelGroup);

/** The groups without the trivia's host, who has a panel of their own during a game, unless they help a team. */
const filterGroupsByMode = ({ GS_Groups, GS_triviahostGroupId, isTriviaRunning }: Places) =>
  isTriviaRunning ? GS_Groups.filter(({ id, peers }) => id !== GS_triviahostGroupId || peers.length > 1) : GS_Groups;
