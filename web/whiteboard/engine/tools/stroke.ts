/*
 * Draws a pencil line as a growing list of points. The press begins an object with a single point,
 * and each move appends its points to it. Where a batch would pass the limit, the stroke is let go
 * and another one begun, so a long drag can leave several objects.
 */
import { boardLimits, WbOpKind } from "../../../../protocol/room/whiteboard.ts";
import type { Point } from "../../../core/boxes.ts";
import { letGo } from "../board-copy.ts";
import { toX, toY } from "../boxes.ts";
import type { Gesture, Hand } from "../hand.ts";

const pairs = (points: readonly Point[]) => points.flatMap(({ x, y }) => [toX(x), toY(y)]);

/** Draws with the pencil. A press and release in one place make a dot. */
export function drawStroke(hand: Hand, start: Point): Gesture {
  const begin = (points: readonly Point[]) => {
    const id = hand.newId("pencil");
    const { _pencilColor: pencilColor, _pencilThickness: pencilThickness } = hand;
    const step = { type: "pencil", id, objDrawDragTypingResize: WbOpKind.draw } as const;
    hand.change({ ...step, points: pairs(points), pencilColor, pencilThickness });
    return id;
  };
  let id = begin([start]);
  let last = start;

  return {
    move(points) {
      const stroke = hand.objects.get(id);
      if (stroke?.type !== "pencil") return; // somebody cleared the board
      // Coordinates lie flat as x, y, so 6 numbers are 3 points and the next batch starts at index
      // 3.
      const from = stroke.points.length / 2;
      if (from + points.length > boardLimits.points) {
        hand.change(letGo(stroke));
        // Repeating the last point as the first of the new stroke leaves no gap between the two.
        id = begin([last, ...points]);
      } else hand.change({ type: "pencil", id, objDrawDragTypingResize: WbOpKind.move, from, points: pairs(points) });
      last = points.at(-1) ?? last;
    },
    end(isCancelled) {
      const stroke = hand.objects.get(id);
      if (stroke) hand.change(isCancelled ? { type: "removeObj", id } : letGo(stroke));
    },
  };
}
