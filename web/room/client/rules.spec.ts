import { describe, expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { groupGridCells, type GridRoom } from "./group-grid-cells.ts";
import { chooseSpeaker } from "./speaker-choice.ts";
import { group, idOf } from "../room-fixture.ts";
import { voiceLevel } from "./voice-level.ts";

it.each([
  [-Infinity, 0],
  [-60, 2],
  [-44.1, 2],
  [-44, 3],
  [-20, 5],
  [-3, 9],
  [0, 0],
  [3, 0],
])("shows %d dB as level %d", (decibels, level) => expect(voiceLevel(decibels)).toBe(level));

describe("the speaker of a phone", () => {
  const speakers = (...labels: string[]) => new Map(labels.map((label) => [label.replace(/ .*/, ""), { label }]));
  it.each([
    ["a headset that is put on", speakers("default Speaker"), speakers("default Speaker", "x AirPods"), "default", "x"],
    ["the system's new choice", speakers("default A"), speakers("default B", "y Y"), "y", "default"],
    ["its own choice when the chosen one is gone", speakers("default A", "x X"), speakers("default A"), "x", "default"],
    ["the chosen one", speakers("default A", "y Y"), speakers("default A", "y Y"), "y", "y"],
    ["none when nothing is left", speakers("y Y"), speakers(), "y", null],
  ])("is %s", (_case, before, now, chosen, expected) => {
    expect(chooseSpeaker(before, now, chosen)).toBe(expected);
  });
});

describe("cells of the group grid", () => {
  const stage = group("Stage", ["Ana"], { isPanelGroup: true });
  const open = group("Open", ["Bo", "Cy", "gone"]);
  const hidden = group("Hidden", ["Di", "Ed"], { isAnonymous: true });
  const room: GridRoom = {
    mode: EventKind.Normal,
    isBreakoutRoomEnabled: true,
    myGroupId: null,
    isKnown: (id) => id !== idOf("gone"),
  };
  it.each([
    ["one for each known member, one for a hidden group", {}, "stage open open hidden"],
    ["every member of my own hidden group", { myGroupId: hidden.id }, "stage open open hidden hidden"],
    ["no stage beside a conference's groups", { mode: EventKind.Conference }, "open open hidden"],
  ])("%s", (_case, change, expected) => {
    const cells = groupGridCells([stage, open, hidden], { ...room, ...change });
    expect(cells.map((id) => id.replace(/0+$/, "")).join(" ")).toBe(expected);
  });
});
