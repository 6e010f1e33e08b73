/*
 * Builds the control bar's buttons for a film that can't be reached by its own controls. Each item
 * holds functions that read the room anew when called, so one list stays right while the room
 * changes.
 */
import { inject } from "@angular/core";
import { type BarItem } from "../room/control-bar/bar-items.ts";
import { largePlaceOf } from "../room/page/large-place.ts";
import { RoomClient } from "../room/room-client.ts";
import { KaraokeHighlights } from "./highlights/karaoke-highlights.ts";

/** Whether marks are drawn over the film, so that its own controls can't be reached. */
export const isBelowMarks = (room: RoomClient) => room.hasFilm && room._transparentWb;

export function partyItems(): BarItem[] {
  // inject works only in an injection context, so partyItems must be called in one.
  const room = inject(RoomClient);
  const highlights = inject(KaraokeHighlights);
  const isCovered = () => isBelowMarks(room) || (room.hasFilm && largePlaceOf(room) === "board");
  // Play and Pause both need this and ask for opposite values of isPlaying, so at most one of them
  // shows.
  const maySteer = () => isCovered() && room.isHostOrCoHost && room.steering !== null;
  return [
    {
      icon: "queue_music",
      caption: "Highlights",
      isShown: () => isBelowMarks(room) && room.ME_linkType === "karaoke",
      isOn: () => highlights.isListOpen,
      press: () => highlights.watchpartyFullHighlightChanged(),
    },
    {
      icon: "play_arrow",
      caption: "Play film",
      isShown: () => maySteer() && !room.partyPlayback.isPlaying,
      press: () => room.steering?.("Play"),
    },
    {
      icon: "pause",
      caption: "Pause film",
      isShown: () => maySteer() && room.partyPlayback.isPlaying,
      press: () => room.steering?.("Pause"),
    },
  ];
}
