/*
 * Changes the place or size of an object that already lies on the board. Each gesture keeps the
 * object as found at the press and works out its steps from that, while it looks up anew whether
 * the id still exists. At the end it lets go of the current record, not the one it kept.
 */
import { WbOpKind } from "../../../../protocol/room/whiteboard.ts";
import type { Point } from "../../../core/boxes.ts";
import { letGo } from "../board-copy.ts";
import { boxOf, type Corner, endsOf, fieldsOfBox, fieldsOfLine, movedBy, resized } from "../boxes.ts";
import { type Gesture, type Hand, travelled } from "../hand.ts";

/** Moves an object with the pointer. `clicked` is called if it didn't go anywhere. */
export function moveObject(hand: Hand, id: string, start: Point, clicked: () => void): Gesture {
  const object = hand.objects.get(id);
  let isMoved = false;
  return {
    move(points) {
      const pointer = points.at(-1) ?? start;
      // Once true it stays true, so a drag that returns to its start isn't taken for a click.
      isMoved ||= travelled(start, pointer);
      if (!isMoved || !object || !hand.objects.has(id)) return;
      // The offset is the whole way since the press: from 100, pointers at 130 and 150 give 30 and
      // 50, not 30 and 20.
      const fields = movedBy(object, { x: pointer.x - start.x, y: pointer.y - start.y });
      hand.change({ type: object.type, id, objDrawDragTypingResize: WbOpKind.drag, ...fields });
    },
    end() {
      const moved = hand.objects.get(id);
      if (!isMoved) clicked();
      else if (moved) hand.change(letGo(moved));
    },
  };
}

/** Pulls a corner of an object, or an end of a line. Pictures keep their proportions, others do with Shift. */
export function resizeObject(hand: Hand, id: string, corner: Corner): Gesture {
  const object = hand.objects.get(id);
  return {
    move(points, { shiftKey }) {
      const pointer = points.at(-1);
      if (!pointer || !object || !hand.objects.has(id)) return;
      const fields = fieldsAfter(object, corner, pointer, shiftKey);
      hand.change({ type: object.type, id, objDrawDragTypingResize: WbOpKind.resize, ...fields });
    },
    end() {
      const resizedObject = hand.objects.get(id);
      if (resizedObject) hand.change(letGo(resizedObject));
    },
  };
}

function fieldsAfter(
  object: NonNullable<ReturnType<Hand["objects"]["get"]>>,
  corner: Corner,
  to: Point,
  shift: boolean,
) {
  // The two conditions work as an exclusive or: a picture with Shift gives true !== true, so it is
  // freed from its proportions.
  if (object.type !== "line")
    return fieldsOfBox(object.type, resized(boxOf(object), corner, to, (object.type === "image") !== shift));
  const [from, end] = endsOf(object);
  // For a line, rs1 stands for the first end; any other corner moves the second, and the opposite
  // end stays put.
  return corner === "rs1" ? fieldsOfLine(to, end) : fieldsOfLine(from, to);
}
