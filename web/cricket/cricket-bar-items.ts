/*
 * Gives the control bar a Score Card button for cricket parties. Call it in an injection context.
 * The services are taken once, but the functions read them at each call, so the button follows the
 * room.
 */
import { inject } from "@angular/core";
import type { BarItem } from "../room/control-bar/bar-items.ts";
import { RoomClient } from "../room/room-client.ts";
import { isBelowMarks } from "../watchparty/party-bar-items.ts";
import { CricketHighlights } from "./cricket-highlights.ts";

export function cricketItems(): BarItem[] {
  const room = inject(RoomClient);
  const highlights = inject(CricketHighlights);
  return [
    {
      icon: "scoreboard",
      caption: "Score Card",
      isShown: () => isBelowMarks(room) && room.ME_linkType === "cricket",
      isOn: () => highlights.isListOpen,
      press: () => highlights.watchpartyFullHighlightChanged(),
    },
  ];
}
