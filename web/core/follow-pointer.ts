import type { Point } from "./boxes.ts";

/**
 * Follows the pointer that was just pressed, but no other finger. `move` is told how far it has gone, `end` whether it
 * was released or taken away. Aborting what this returns ends it without `end`.
 */
export function followPointer(
  start: PointerEvent,
  move: (by: Point, pointer: PointerEvent) => void,
  end: (isLetGo: boolean) => void = () => {},
) {
  const following = new AbortController();
  const on = (name: "pointermove" | "pointerup" | "pointercancel", run: (pointer: PointerEvent) => void) => {
    const heard = (pointer: PointerEvent) => {
      if (pointer.pointerId === start.pointerId) run(pointer);
    };
    addEventListener(name, heard, { signal: following.signal });
  };
  on("pointermove", (pointer) => {
    move({ x: pointer.clientX - start.clientX, y: pointer.clientY - start.clientY }, pointer);
  });
  for (const name of ["pointerup", "pointercancel"] as const)
    on(name, () => {
      following.abort();
      end(name === "pointerup");
    });
  return following;
}
