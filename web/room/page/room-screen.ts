import { EventKind } from "../../../protocol/enumerations.ts";
import { isOutside } from "../../../protocol/room/rules.ts";
import type { RoomClient } from "../room-client.ts";

export type RoomScreen =
  | "opening"
  | "deviceCheck"
  | "notLive"
  | "joining"
  | "reconnecting"
  | "waiting"
  | "room"
  | "tournament"
  | "film"
  | "closed"
  | "left";

type RoomState = Pick<
  RoomClient,
  | "status"
  | "closeMessage"
  | "isWelcomeScreenVisible"
  | "isEventNotLiveVisible"
  | "isViewOnlyMode"
  | "ME_lockLobby"
  | "GS_myGroupId"
  | "ME_me"
  | "isTournamentScreenVisible"
>;

/** What the room page shows now. */
export function screenOf(room: RoomState): RoomScreen {
  if (room.status === "closed") return room.closeMessage ? "closed" : "left";
  if (room.isWelcomeScreenVisible) return "deviceCheck";
  if (room.isEventNotLiveVisible) return "notLive";
  // People who only watch see the film while the connection comes back.
  if (room.isViewOnlyMode && ["connected", "reconnecting"].includes(room.status)) return "film";
  switch (room.status) {
    case "new":
      return "opening";
    case "connecting":
      return "joining";
    case "reconnecting":
      return "reconnecting";
    case "connected":
      if (room.isTournamentScreenVisible) return "tournament";
      return isAdmitted(room) ? "room" : "waiting";
  }
}

/** Whether I am on a studio event's stage, and see the others there in place of groups. */
export const isInStudio = ({
  Event_mode,
  GS_isMeInPanelGroup,
}: Pick<RoomClient, "Event_mode" | "GS_isMeInPanelGroup">) => Event_mode === EventKind.Studio && GS_isMeInPanelGroup;

/** Whether I may make the programme of a studio event or a match, on any of my pages. */
export const isDirector = ({ ME_me }: Pick<RoomClient, "ME_me">) => ME_me?.isCricketStudioBroadcaster === true;

export const directsStudio = (room: Pick<RoomClient, "Event_mode" | "ME_me">) =>
  room.Event_mode === EventKind.Studio && isDirector(room);

/** Whether I am past the lobby's door. A locked lobby keeps people without a group outside. */
export const isAdmitted = ({ ME_lockLobby, GS_myGroupId, ME_me, isTournamentScreenVisible }: RoomState) =>
  !isTournamentScreenVisible && !isOutside(ME_me, GS_myGroupId, ME_lockLobby);

/** Whether I am in the room or outside its lobby's door, or on my way back there. */
export const isInside = (room: RoomState) => ["room", "tournament", "waiting", "reconnecting"].includes(screenOf(room));
