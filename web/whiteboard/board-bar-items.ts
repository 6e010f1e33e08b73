import { inject } from "@angular/core";
import { type BarItem, leads } from "../room/control-bar/bar-items.ts";
import { BoardActions } from "./board-actions.ts";

/** The board's entries in the bar under the room. */
export function boardItems(): BarItem[] {
  const actions = inject(BoardActions);
  const room = actions.roomClient;
  return [
    {
      icon: "draw",
      caption: "WhiteBoard",
      isShown: () => leads(room),
      isOn: () => room.isWhiteBoardRunning && !room._transparentWb,
      press: () => actions.whiteBoard(),
    },
    {
      icon: "edit_note",
      caption: "Annotate",
      isShown: () => leads(room),
      isOn: () => room._transparentWb,
      press: () => actions.transparentWB(),
    },
    {
      icon: "draw",
      caption: "Back to WhiteBoard",
      isShown: () => room._peerWBBack && !room._transparentWb,
      press: () => actions.backToWB(),
    },
    {
      icon: "edit_note",
      caption: "Back to Annotate WhiteBoard",
      isShown: () => room._peerWBBack && room._transparentWb,
      press: () => actions.backToWB(),
    },
  ];
}
