/*
 * Turns a press with the text or note tool into an empty object that is at once selected and open
 * for typing. While the pointer is down nothing reaches the board: the text gesture just shows a
 * band, and the note gesture ignores movement. On release both hand their box to one helper, which
 * runs in a fixed order.
 */
import { boardSize } from "../../../../protocol/room/board.ts";
import { WbOpKind } from "../../../../protocol/room/whiteboard.ts";
import type { Box, Point } from "../../../core/boxes.ts";
import { boxBetween, fieldsOfBox } from "../boxes.ts";
import type { Gesture, Hand } from "../hand.ts";
import type { SelectionFrame } from "../selection-frame.ts";
import type { TextEditor } from "../text-editor.ts";

const noteSize = 200;
const leastBox = 5;

function write(hand: Hand, editor: TextEditor, type: "text" | "sticky", box: Box) {
  const id = hand.newId(type);
  const style = editor.styleOf(type === "text" ? editor._textBoxBackColor : editor._stickyNoteColor);
  // Sets the tool to the object's own kind, so the next press takes an object instead of laying
  // out another.
  hand.finish(type);
  hand.change({
    type,
    id,
    objDrawDragTypingResize: WbOpKind.draw,
    text: "",
    style,
    ...fieldsOfBox(type, box),
  } as never);
  // The service looks the id up among the objects and drops an unknown one, so the change has to
  // come first.
  hand.select(id);
  editor.open(id);
}

/** Lays out a text box from corner to corner. */
export function layOutText(hand: Hand, frame: SelectionFrame, editor: TextEditor, start: Point): Gesture {
  let box: Box = { ...start, width: 0, height: 0 };
  return {
    move(points) {
      box = boxBetween(start, points.at(-1) ?? start);
      frame.showBand(box);
    },
    end(isCancelled) {
      // Both sides must fall short: 200 by 3 still becomes a text box, a click of 0 by 0 doesn't.
      const isSmall = box.width < leastBox && box.height < leastBox;
      if (isCancelled || isSmall) hand.select(null);
      else write(hand, editor, "text", box);
    },
  };
}

/** Places a note at the pointer, wholly on the board. */
export function placeNote(hand: Hand, editor: TextEditor, at: Point): Gesture {
  return {
    move() {},
    end(isCancelled) {
      const x = Math.min(at.x, boardSize.width - noteSize);
      const y = Math.min(at.y, boardSize.height - noteSize);
      if (!isCancelled) write(hand, editor, "sticky", { x, y, width: noteSize, height: noteSize });
    },
  };
}
