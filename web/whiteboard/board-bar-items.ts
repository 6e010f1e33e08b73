/*
 * Builds the bar's board entries as closures that read the room's flags each time they are called
 * and hand a press over to BoardActions, so that the entries keep no state of their own.
 */
import { inject } from "@angular/core";
import { type BarItem } from "../room/control-bar/bar-items.ts";
import { directsStudio } from "../room/page/room-screen.ts";
import { BoardActions } from "./board-actions.ts";

/** The board's entries in the bar under the room. */
export function boardItems(): BarItem[] {
  // Needs an injection context, so boardItems has to be called in one, such as a constructor.
  const actions = inject(BoardActions);
  const room = actions.roomClient;
  /** A studio has no place for a board over what others see. */
  const mayAnnotate = () => !directsStudio(room);
  return [
    {
      icon: "draw",
      caption: "WhiteBoard",
      isShown: () => room.isHostOrCoHost,
      // Stays off while the see-through board is up, so this entry and Annotate are never on
      // together.
      isOn: () => room.isWhiteBoardRunning && !room._transparentWb,
      press: () => actions.whiteBoard(),
    },
    {
      icon: "edit_note",
      caption: "Annotate",
      isShown: () => room.isHostOrCoHost && mayAnnotate(),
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
      isShown: () => room._peerWBBack && room._transparentWb && mayAnnotate(),
      press: () => actions.backToWB(),
    },
  ];
}
