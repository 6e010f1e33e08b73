import { EventKind } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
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

/** In a crowd those have tiles who are in sight. */
export const isCrowd = (people: readonly unknown[]) => people.length > 100;

/** Who speaks to everybody. */
export const peopleOnStage = (room: Places): Person[] =>
  room.GS_isMeInPanelGroup ? [...room.GS_panelGroupPeers, null] : room.GS_panelGroupPeers;

/** Whom a webinar shows: its stage, and who of the audience speaks or shows something. */
export const speakersOf = (room: Places & Pick<RoomClient, "Event_micPeerId">): Person[] => [
  ...peopleOnStage(room),
  ...room.GS_nonPanelGroupPeers.filter(
    (guest) => guest.id === room.Event_micPeerId || guest.isProducingAudio || guest.isSharingScreen,
  ),
];

/** Everybody else who has been let in. */
export const peopleBeforeStage = (room: Places): Person[] =>
  room.GS_isMeInPanelGroup || !room.ME_me ? room.GS_nonPanelGroupPeers : [...room.GS_nonPanelGroupPeers, null];

/** Whom a studio's programme has beside it: the stage is among itself there, and so is the audience. */
export const peopleBesideProgramme = (room: Places): Person[] =>
  room.GS_isMeInPanelGroup ? peopleOnStage(room) : peopleBeforeStage(room);

/** People stand side by side in groups that matter to them: a conference's audience without groups is one crowd. */
export const areInGroups = ({ Event_isBreakoutRoomEnabled, Event_mode, GS_Groups }: Places) =>
  Event_isBreakoutRoomEnabled || (Event_mode !== EventKind.Conference && groundOf(GS_Groups).length > 1);

export function groupsInGrid(room: Places): GroupRecord[] {
  const ground = groupsToJoin(room);
  const [first] = ground;
  return areInGroups(room) || !first ? ground : [{ ...first, peers: ground.flatMap(({ peers }) => peers) }];
}

/** Nobody walks onto the stage, or to the host of a running game. */
export const groupsToJoin = (room: Places) => groundOf(filterGroupsByMode(room));

const groundOf = (groups: readonly GroupRecord[]) => groups.filter(({ isPanelGroup }) => !isPanelGroup);

/** While a trivia game runs, its host stands in the panel and not among the groups. */
const filterGroupsByMode = ({ GS_Groups, GS_triviahostGroupId, isTriviaRunning }: Places) =>
  isTriviaRunning ? GS_Groups.filter(({ id }) => id !== GS_triviahostGroupId) : GS_Groups;
