/*
 * Renders `PeopleGrid` in a real layout and checks which tiles exist after scrolling, focusing,
 * resizing and someone's leaving. `crowdOf` builds the grid at a fixed size and returns helpers
 * that read the drawn names and scroll. As the grid learns its size and scroll position from
 * browser events, the tests poll for results.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { roomWith } from "../room-fixture.ts";
import { PeopleGrid } from "./people-grid.ts";

/**
 * Makes `count` peers and adds `null`, which stands for me, as the last person: `crowdOf(149)`
 * gives 150 people.
 */
async function crowdOf(count: number) {
  const { room } = roomWith(...Array.from({ length: count }, (_, index) => `Person ${String(index)}`));
  const grid = TestBed.createComponent(PeopleGrid);
  grid.componentRef.setInput("people", [...room.PS_peers, null]);
  const element = grid.nativeElement as HTMLElement;
  Object.assign(element.style, { width: "800px", height: "500px" });
  const names = () => [...element.querySelectorAll(".tile")].map((tile) => tile.ariaLabel);
  // Until the resize observer has reported a size, the grid can't place anybody, so no test may
  // start before this.
  await expect.poll(() => names()).toContain("Person 0");
  // Waits until the drawn names differ, so it fails by timeout if the new position draws the same
  // people.
  const scroll = async (top: number) => {
    const before = names().join();
    element.scrollTop = top;
    await expect.poll(() => names().join()).not.toBe(before);
  };
  return { grid, element, names, scroll };
}

it("draws those of a crowd who are in sight, and who had the keyboard's focus", async () => {
  const { element, names, scroll } = await crowdOf(149);
  // At this size six stand in a row, which makes 25 rows, of which about six fit.
  expect(names().length).toBeLessThan(75);
  expect(element.querySelector("[role=listitem]")?.ariaSetSize).toBe("150");

  // Focusing sets `lastFocused`, which keeps this tile drawn after its row is out of sight. Person
  // 2, from the same row, goes.
  element.querySelector<HTMLElement>(".tile[aria-label='Person 1']")?.focus();
  await scroll(element.scrollHeight);
  expect(names()[0]).toBe("Person 1");
  expect(names()).not.toContain("Person 2");
  expect(names().at(-1)).toBe("Me");
  expect(names().length).toBeLessThan(75);
  expect(document.activeElement?.ariaLabel).toBe("Person 1");
});

it("draws me out of sight too: my tile makes my camera as sharp as my place asks for", async () => {
  const { names } = await crowdOf(149);
  expect(names()).toContain("Me");
});

it("leaves everybody their own tile when someone goes", async () => {
  const { grid, element } = await crowdOf(3);
  const tiles = () => [...element.querySelectorAll("person-tile")];
  const [, ...others] = tiles();
  // Passes a new array without Person 0. Tiles are tracked by the person's id, so the others keep
  // theirs although their indexes shift.
  grid.componentRef.setInput("people", grid.componentInstance.people.slice(1));
  await grid.whenStable();
  expect(tiles()).toEqual(others);
});

it("keeps the same people in sight when there is less room", async () => {
  const { element, scroll } = await crowdOf(149);
  const firstInSight = () => {
    const { top } = element.getBoundingClientRect();
    const tiles = [...element.querySelectorAll(".tile")];
    return tiles.find((tile) => tile.getBoundingClientRect().bottom > top + 4)?.ariaLabel;
  };
  await scroll(1500);
  // Cuts off "Person " to get the number. Row 18 of six begins with Person 108, and so does row 54
  // of two.
  const before = Number(firstInSight()?.slice(7));
  element.style.width = "420px";
  // Without waiting for the two columns, the next check could pass on the old layout.
  await expect.poll(() => element.style.gridTemplate).toContain("repeat(2,");
  await expect.poll(() => Math.abs(Number(firstInSight()?.slice(7)) - before)).toBeLessThan(2);
});
