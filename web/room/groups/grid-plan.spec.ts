/*
 * Checks the two steps from groups to a drawn grid: cellsOf lists the people, and planGrid gives
 * each cell a place, each group an outline and my group a box. The expected numbers rest on fields
 * of 300 by 300, three to a row, where every second row runs from right to left.
 */
import { expect, it } from "vitest";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import { group, idOf, peer } from "../room-fixture.ts";
import { cellsOf, planGrid } from "./grid-plan.ts";

const room = {
  GS_myGroupId: idOf("Mine"),
  ME_me: { id: idOf("me") },
  PS_peers: ["Ana", "Bo", "Cy", "Di", "Eve", "Fay"].map((name) => peer(name)),
};
const area = { width: 1920, height: 824 };

it("lists people group by group, me last in mine, nobody of a group that hides them", () => {
  const cells = cellsOf(
    [
      group("Open", ["Ana", "Left", "Bo"]),
      group("Mine", ["me", "Cy"], { isAnonymous: true }),
      group("Closed", ["Di", "Eve"], { isAnonymous: true }),
    ],
    room,
  );
  expect(cells.map(({ id, kind, isFirst }) => [id, kind, isFirst])).toEqual([
    [idOf("Ana"), "peer", true],
    [idOf("Bo"), "peer", false],
    [idOf("Cy"), "peer", true],
    [idOf("me"), "me", false],
    [idOf("Closed"), "hidden", true],
  ]);
});

it.each([
  ["alone", ["Ana", "Bo"], ["me"], { x: 600, y: 0, width: 300, height: 300 }],
  ["over the end of a row", ["Ana", "Bo"], ["Cy", "Di", "Eve", "me"], { x: 0, y: 0, width: 900, height: 600 }],
  ["in one row", ["Ana", "Bo", "Cy"], ["Di", "me"], { x: 300, y: 300, width: 600, height: 300 }],
])("knows what my group covers: %s", (_, others, mine, box) => {
  const cells = cellsOf([group("Open", others), group("Mine", mine)], room);
  expect(planGrid(cells, room.GS_myGroupId, GroupLayout.Square, area).myGroupBox).toEqual(box);
});

// Places 3, 4 and 5 lie at x 600, 300 and 0; fromLeft turns them round, so the group's first cell
// gets 0. The 10 taken off is the inset of a tile in its field.
it.each([
  ["in a row that runs back", ["Ana", "Bo", "Cy"], ["Di", "Eve", "me"], [0, 300, 600]],
  ["over the end of a row", ["Ana", "Bo"], ["Cy", "Di", "me"], [600, 300, 600]],
])("lets a group begin on the left, with its header: %s", (_, others, mine, across) => {
  const cells = cellsOf([group("Open", others), group("Mine", mine)], room);
  const { tiles } = planGrid(cells, room.GS_myGroupId, GroupLayout.Square, area);
  expect(tiles.slice(others.length).map(({ x }) => x - 10)).toEqual(across);
});

// Mine is listed first but must come last, as later outlines are drawn on top. One M per path
// means one unbroken line around the group.
it("draws one line around each group, mine above the others", () => {
  const cells = cellsOf([group("Mine", ["Ana", "me"]), group("Open", ["Bo", "Cy", "Di"])], room);
  for (const layout of Object.values(GroupLayout)) {
    const { outlines } = planGrid(cells, room.GS_myGroupId, layout, area);
    expect(outlines.map(({ groupId }) => groupId)).toEqual([idOf("Open"), idOf("Mine")]);
    for (const { path } of outlines) expect(path.match(/M/g)).toHaveLength(1);
  }
});
