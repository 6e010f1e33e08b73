/*
 * Checks how `Forwarding` divides a fixed number of places: between hosts, between the viewers of
 * one host, and by rank for a single viewer. The engines given here don't work in the thread, so
 * no timer changes the number of places during a test.
 */
import { expect, it } from "vitest";
import { Forwarding, rank } from "./forwarding.ts";

/** Lets everybody ask in turn, again and again, as pages do. Returns how many pictures each has in the end. */
function share(mostPictures: number, asking: [owners: string, wanted: number][]) {
  const forwarding = new Forwarding({ mostPictures, isInThread: false });
  const has = new Map(asking.map(([owners]) => [owners, 0]));
  const change = (owners: string, by: number) => has.set(owners, (has.get(owners) ?? 0) + by);
  for (let round = 0; round < 3 * mostPictures; round++)
    for (const [owners, wanted] of asking) {
      if ((has.get(owners) ?? 0) >= wanted) continue;
      // `Forwarding` only tells a picture to end. Its place becomes free when `leave` is called,
      // so this has to happen before `end` returns.
      const end = () => {
        leave?.();
        change(owners, -1);
      };
      const leave = forwarding.take(owners.split(" "), { rank: () => rank.camera, end });
      if (leave) change(owners, 1);
    }
  return [...has.values()];
}

// In the last case each of the three has 4 when the 12 places are full. The circle 8f3a then has 8
// against 4 of ivo, who takes one from eve1, and at 7 against 5 one from eve2. At 6 and 6 nobody
// has two more than another, so it stays at 3, 3 and 6.
it.each([
  ["a lone class all", 12, [["hanna ada", 20]], [12]],
  [
    "a second host half, and takes no more",
    12,
    [
      ["hanna ada", 20],
      ["ivo bo", 20],
    ],
    [6, 6],
  ],
  [
    "a small meeting all of its own",
    12,
    [
      ["hanna ada", 20],
      ["ivo bo", 3],
    ],
    [9, 3],
  ],
  [
    "the people of a class as many each",
    12,
    [
      ["hanna ada", 9],
      ["hanna bo", 9],
      ["hanna cy", 9],
    ],
    [4, 4, 4],
  ],
  [
    "accounts that were made together as much as one",
    12,
    [
      ["8f3a eve1 x", 9],
      ["8f3a eve2 x", 9],
      ["ivo bo", 9],
    ],
    [3, 3, 6],
  ],
] as [string, number, [string, number][], number[]][])("gives %s", (_, most, asking, had) => {
  expect(share(most, asking)).toEqual(had);
});

it("takes from a viewer first whoever came last, then who speaks to all, and a screen last", () => {
  const forwarding = new Forwarding({ mostPictures: 4, isInThread: false });
  const seen = new Set<string>();
  const ranks: Record<string, number> = { teacher: rank.speaker, screen: rank.show };
  const see = (name: string, viewer = "ada") => {
    const end = () => {
      leave?.();
      seen.delete(name);
    };
    const leave = forwarding.take([viewer], { rank: () => ranks[name] ?? rank.camera, end });
    if (leave) seen.add(name);
  };
  for (const name of ["teacher", "bo", "cy", "di", "eve"]) see(name);
  expect([...seen], "no classmate takes another one's place").toEqual(["teacher", "bo", "cy", "di"]);
  ranks["di"] = rank.speaker; // comes onto the stage
  // Ranks are asked for anew, so di now counts as a speaker and cy is the last of the plain
  // cameras.
  see("screen");
  expect([...seen]).toEqual(["teacher", "bo", "di", "screen"]);
  // The viewer ada has 4 and then 3 pictures against 0 and 1 of ivo, at least two more each time.
  // So bo goes first as the last camera, and then di, who came after the teacher.
  for (const name of ["other 1", "other 2"]) see(name, "ivo");
  expect([...seen]).toEqual(["teacher", "screen", "other 1", "other 2"]);
});

// Twenty viewers want 19 pictures each, 380 for 190 places. The host is asked for last, so once
// the places are full this picture has to replace a camera of the same viewer.
it("shows everybody their host when there are twice as many cameras as places", () => {
  const people = Array.from({ length: 20 }, (_, index) => `person ${String(index)}`);
  const [host = "", ...others] = people;
  const forwarding = new Forwarding({ mostPictures: 190, isInThread: false });
  const seen = new Set<string>();
  for (let round = 0; round < 20; round++)
    for (const viewer of people)
      for (const sender of [...others, host]) {
        const picture = `${viewer} sees ${sender}`;
        if (viewer === sender || seen.has(picture)) continue;
        const end = () => {
          leave?.();
          seen.delete(picture);
        };
        const leave = forwarding.take([viewer], { rank: () => (sender === host ? rank.speaker : rank.camera), end });
        if (leave) seen.add(picture);
      }
  expect(seen.size).toBe(190);
  expect(others.filter((viewer) => !seen.has(`${viewer} sees ${host}`))).toEqual([]);
});
