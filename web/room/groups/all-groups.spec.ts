/*
 * Checks AllGroups in a real page with real layout: dragging my own tile to another group, keeping
 * a person's tile across a change of groups, and drawing a thousand groups. Each test fills the
 * room first, then hands the same groups to the component as its input, because cells come from
 * that input while the people come from the room. The results depend on measured sizes and later
 * change detection, so they are polled before anything is compared at once.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { group, idOf, roomWith } from "../room-fixture.ts";
import { AllGroups } from "./all-groups.ts";

/**
 * Sets up me and Ana in one group and Bo in another, and returns only when Bo's tile has moved
 * inside the 380 pixels. Tests can therefore measure tiles straight away.
 */
async function shown() {
  const { room, socket } = roomWith("Ana", "Bo");
  room.Event_isBreakoutRoomEnabled = true;
  room.GS_Groups = [group("Mine", ["me", "Ana"]), group("Other", ["Bo"])];
  socket.answers.changeGroup = room.GS_Groups;
  room.updateGroupsDetails();
  const grid = TestBed.createComponent(AllGroups);
  const page = grid.nativeElement as HTMLElement;
  page.style.cssText = "position: fixed; inset: 0; width: 380px; height: 300px";
  grid.componentRef.setInput("groups", room.GS_Groups);
  const tile = (name: string) => {
    const found = [...page.querySelectorAll<HTMLElement>(".cell")].find((cell) => cell.textContent.includes(name));
    if (!found) throw new Error(`${name} has no tile`);
    return found;
  };
  await expect.poll(() => tile("Bo").getBoundingClientRect().right).toBeLessThan(380); // waits until all are in sight
  return { grid, room, socket, page, tile };
}

/**
 * The middle of an element as it stands at the moment of the call, so call it right before
 * dispatching. An element at x 20 with a width of 100 gives clientX 70. All events share one
 * pointerId, so that they count as one pointer's gesture.
 */
const point = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { clientX: x + width / 2, clientY: y + height / 2, pointerId: 1, bubbles: true };
};

it("takes me to the group on which I let my tile go", async () => {
  const { socket, tile } = await shown();
  // The browser throws for a pointer id that belongs to no active pointer, and dispatched events
  // create none.
  vi.spyOn(Element.prototype, "setPointerCapture").mockImplementation(() => {});
  const me = tile("Me");
  me.dispatchEvent(new PointerEvent("pointerdown", point(me)));
  document.dispatchEvent(new PointerEvent("pointermove", point(tile("Bo"))));
  document.dispatchEvent(new PointerEvent("pointerup", point(tile("Bo"))));
  // Compares the whole list, so a second request would fail the test too.
  expect(socket.asked).toEqual([["changeGroup", { myGid: idOf("Mine"), newGid: idOf("Other") }]]);
});

it("keeps a person's tile when they change groups, and lets it glide", async () => {
  const { grid, room, tile } = await shown();
  // Both elements are kept from before the change, so that toBe below can tell a moved tile from
  // one that was built again.
  const [ana, video] = [tile("Ana"), tile("Ana").querySelector("app-peer")];
  // The cells change from Ana, me, Bo to me, Bo, Ana. Ana goes from index 0 to index 2, which
  // gives her a new place to glide to.
  room.GS_Groups = [group("Mine", ["me"]), group("Other", ["Bo", "Ana"])];
  room.updateGroupsDetails();
  grid.componentRef.setInput("groups", room.GS_Groups);
  await expect.poll(() => ana.dataset["group"]).toBe(idOf("Other"));
  // GridPlace cancels the running glide before it starts the next, so there is one animation at
  // most.
  expect(ana.getAnimations()).toHaveLength(1);
  expect(ana.querySelector("app-peer")).toBe(video);
});

it("draws of a thousand groups the people in sight where they are large enough", async () => {
  const names = Array.from({ length: 3000 }, (_, index) => `P${String(10_000 + index)}`);
  const { room } = roomWith(...names);
  room.Event_isBreakoutRoomEnabled = true;
  // Group 500 holds me and the names from index 1500 on, which are P11500, P11501 and P11502.
  room.GS_Groups = Array.from({ length: 1000 }, (_, index) =>
    group(`G${String(1000 + index)}`, [...(index === 500 ? ["me"] : []), ...names.slice(index * 3, index * 3 + 3)]),
  );
  room.updateGroupsDetails();
  const grid = TestBed.createComponent(AllGroups);
  const page = grid.nativeElement as HTMLElement;
  page.style.cssText = "position: fixed; inset: 0; width: 1000px; height: 700px";
  grid.componentRef.setInput("groups", room.GS_Groups);
  const drawn = () => [...page.querySelectorAll(".tile")].map((tile) => tile.ariaLabel);
  // 3001 cells share 1000 by 700 pixels, about 15 pixels square each. That is below the 40 of
  // smallestTile, so the 3000 others become faces and only my tile is drawn.
  await expect.poll(() => page.querySelectorAll("app-avatar[title]").length).toBe(3000);
  expect(drawn()).toEqual(["Me"]);

  room.myGroupViewEnable = true;
  // Asks for the pass in which ngDoCheck reads the new wish and shows the box of my group.
  grid.changeDetectorRef.markForCheck();
  // Neighbouring groups may be in sight as well, so other names are allowed here.
  await expect.poll(drawn).toEqual(expect.arrayContaining(["Me", "P11500", "P11501", "P11502"]));
  await expect.poll(() => page.querySelectorAll(".cell").length).toBeLessThan(100);
});
