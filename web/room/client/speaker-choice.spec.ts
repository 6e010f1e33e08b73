/*
 * Runs the choice on the speakers before and after a change, together with the one chosen so far,
 * and expects an id or null.
 */
import { describe, expect, it } from "vitest";
import { chooseSpeaker } from "./speaker-choice.ts";

describe("the speaker of a phone", () => {
  // The first word of a label serves as its id: "x AirPods" becomes id "x" with the whole text as
  // label.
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
