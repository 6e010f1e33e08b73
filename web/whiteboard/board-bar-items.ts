import { type BarItem, leads } from "../room/control-bar/bar-items.ts";
import type { BoardActions } from "./board-actions.ts";

/** The board's entries in the bar under the room. */
export function boardItems(actions: BoardActions): BarItem[] {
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
      icon: "draw",
      caption: "Back to WhiteBoard",
      isShown: () => room._peerWBBack && !room._transparentWb,
      press: () => actions.backToWB(),
    },
  ];
}
