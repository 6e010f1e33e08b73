import type { RoomClient } from "../room-client.ts";

type Room = Pick<
  RoomClient,
  | "whiteBoardOpen"
  | "_transparentWb"
  | "_smallView"
  | "hasFilm"
  | "hasProgramme"
  | "hasGames"
  | "hasPresentation"
  | "ME_fullShareScreenPeerId"
  | "GS_panelGroupPeers"
  | "GS_isMeInPanelGroup"
>;

/** What may have the large place of a room, in this order. The others go on in their tiles, or are only heard. */
const guests = {
  board: (room: Room) => room.whiteBoardOpen && !room._transparentWb && !room._smallView,
  /** A film, or a studio's programme. */
  film: (room: Room) => room.hasProgramme || room.hasFilm,
  games: (room: Room) => room.hasGames,
  presentation: (room: Room) => room.hasPresentation,
  sharedScreen: (room: Room) => room.ME_fullShareScreenPeerId !== null,
  stage: (room: Room) => room.GS_panelGroupPeers.length > 0 || room.GS_isMeInPanelGroup,
};
export type LargeGuest = keyof typeof guests;

const order = Object.keys(guests) as LargeGuest[];

export const largePlaceOf = (room: Room) => order.find((guest) => guests[guest](room)) ?? null;
