import type { WbObject } from "../../../protocol/room/whiteboard.ts";
import type { Point } from "../../core/boxes.ts";
import { boxOf } from "./boxes.ts";

const size = 35;

/** The lock at a picture's corner. While it is closed the pencil draws on the picture and never moves it. */
export interface PictureLock extends Point {
  id: string;
}

/** The lock of the picture that lies at this point, or has its lock there. */
export function pictureLockAt(objects: Iterable<WbObject>, { x, y }: Point): PictureLock | null {
  for (const object of objects) {
    if (object.type !== "image") continue;
    const box = boxOf(object);
    const [left, top] = [Math.max(0, box.x - size), Math.max(0, box.y - size)];
    if (x >= left && x <= box.x + box.width && y >= top && y <= box.y + box.height)
      return { id: object.id, x: left, y: top };
  }
  return null;
}
