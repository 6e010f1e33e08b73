/*
 * Creates a shape or line while the pointer is dragged. The first step that has travelled far
 * enough takes an id and sends a draw record with the colours; later steps send new geometry under
 * the same id. Release lets go of the object and selects it, and a cancel removes it.
 */
import { WbOpKind, type WbData } from "../../../../protocol/room/whiteboard.ts";
import type { Point } from "../../../core/boxes.ts";
import { letGo } from "../board-copy.ts";
import { boxBetween, fieldsOfBox, fieldsOfLine } from "../boxes.ts";
import { type Gesture, type Hand, travelled } from "../hand.ts";

export type Shape = "ellipse" | "rectangle" | "triangle" | "line";

/** Draws a shape from corner to corner, or a line from end to end. */
export function drawShape(hand: Hand, kind: Shape, start: Point): Gesture {
  let id: string | null = null;
  return {
    move(points) {
      const pointer = points.at(-1) ?? start;
      // Distance counts only until there is an id, so a begun shape can be pulled back to almost
      // nothing.
      if (id === null && !travelled(start, pointer)) return;
      // Must be read before the id is assigned below.
      const isNew = id === null;
      id ??= hand.newId(kind);
      const geometry = kind === "line" ? fieldsOfLine(start, pointer) : fieldsOfBox(kind, boxBetween(start, pointer));
      const { _shapeBorderColor: shapeBorderColor, _shapeFillColor: shapeFillColor } = hand;
      const colours = { shapeBorderColor, ...(kind !== "line" && { shapeFillColor }) };
      const objDrawDragTypingResize = isNew ? WbOpKind.draw : WbOpKind.move;
      hand.change({ type: kind, id, objDrawDragTypingResize, ...(isNew && colours), ...geometry } as WbData);
    },
    end(isCancelled) {
      const shape = hand.objects.get(id ?? "");
      // After a mere click, or if the shape was removed meanwhile, the drawing tool stays chosen.
      if (!shape) return;
      hand.change(isCancelled ? { type: "removeObj", id: shape.id } : letGo(shape));
      if (isCancelled) return;
      hand.finish(kind);
      hand.select(shape.id);
    },
  };
}
