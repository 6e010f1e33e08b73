/*
 * Checks the parts that editing is built from: the history of steps, the keys for undo and redo,
 * and the geometry of boxes. Each test calls plain functions or a fresh history, so none depends
 * on another.
 */
import { expect, it } from "vitest";
import { type Box, middleOf, normalAngle, resized, snapped, turned } from "./boxes.ts";
import { History } from "./history.ts";
import { stepOf } from "./keys.ts";

it("undoes fifty steps, and what belongs together at once", () => {
  const history = new History<number>();
  for (let state = 0; state < 60; state++) history.record(state);
  // These share a label and count as one step that goes back to 60, the state before the first of
  // them.
  for (const letter of [60, 61, 62]) history.record(letter, "title of a");
  history.record(63, "title of b");
  expect([history.undo(64), history.undo(63), history.undo(60)]).toEqual([63, 60, 59]);
  expect(history.redo(59)).toBe(60);
  let steps = 0;
  for (; history.canUndo; steps++) history.undo(0);
  // Of 62 steps the latest 50 are kept. Three were undone and one redone, which leaves 48.
  expect(steps).toBe(48);
  history.record(1);
  expect(history.canRedo).toBe(false);
});

// The letter decides where it is Latin, as German has Z on the key KeyY; otherwise the key's
// position does.
it.each([
  ["English", "z", "KeyZ", "undo"],
  ["German", "z", "KeyY", "undo"],
  ["Russian", "я", "KeyZ", "undo"],
  ["Hebrew", "ט", "KeyY", "redo"],
  ["Greek", "χ", "KeyX", null],
])("takes a step back by the key of a %s keyboard", (_, key, code, step) => {
  expect(stepOf(new KeyboardEvent("keydown", { key, code, ctrlKey: true }), false)).toBe(step);
});

const box: Box = { x: 100, y: 100, width: 200, height: 100 };
const least = { width: 50, height: 40 };

// In the third row the width would be 200 - 500, so it stops at 50 and the right edge stays at
// 300.
it.each([
  ["se", 40, 10, { x: 100, y: 100, width: 240, height: 110 }],
  ["nw", 40, 10, { x: 140, y: 110, width: 160, height: 90 }],
  ["w", 500, 0, { x: 250, y: 100, width: 50, height: 100 }],
  ["n", 30, -20, { x: 100, y: 80, width: 200, height: 120 }],
] as const)("resizes by %s", (handle, x, y, expected) => {
  expect(resized(box, handle, { x, y }, { least })).toEqual(expected);
});

it("keeps shape, and in a turned box the opposite corner", () => {
  const grown = resized(box, "se", { x: 100, y: 0 }, { least, keepsShape: true });
  expect(grown.width / grown.height).toBeCloseTo(2);
  const cornerOf = (one: Box) => {
    // The upper left corner, opposite the handle "se", turned by 30 degrees about the middle.
    const away = turned({ x: -one.width / 2, y: -one.height / 2 }, 30);
    return [middleOf(one).x + away.x, middleOf(one).y + away.y];
  };
  const [x, y] = cornerOf(resized(box, "se", { x: 70, y: 33 }, { least, angle: 30 })) as [number, number];
  expect(x).toBeCloseTo(cornerOf(box)[0] ?? 0);
  expect(y).toBeCloseTo(cornerOf(box)[1] ?? 0);
});

it("draws a box to others in reach, and shows why", () => {
  const others = [{ x: 40, y: 400, width: 580, height: 50 }];
  const { x, y, guides } = snapped({ x: 47, y: 100, width: 100, height: 100 }, others, 8);
  expect([x, y]).toEqual([40, 100]);
  expect(guides).toEqual([{ type: "vertical", position: 40, start: 80, end: 470 }]);
  // 47 is 7 pixels from 40 and snaps; 48 is 8 away, which is no longer in reach.
  expect(snapped({ x: 48, y: 100, width: 100, height: 100 }, others, 8).x).toBe(48);
});

// 359.996 would round to 360, which has to read as 0.
it.each([
  [-90, 270],
  [725.456, 5.46],
  [360, 0],
  [359.996, 0],
  [NaN, 0],
])("reads %d degrees as %d", (degrees, angle) => {
  expect(normalAngle(degrees)).toBe(angle);
});
