/*
 * Covers two ways to use a shared screen: zoomed and dragged in a box of 800 by 450, and opened
 * over a phone's page. `show` builds the component anew for each test and fills the variables that
 * `drag` and `place` read, so it has to come first.
 */
import { type ComponentFixture, TestBed } from "@angular/core/testing";
import { beforeEach, expect, it, vi } from "vitest";
import { peer } from "../room-fixture.ts";
import { colourTrack } from "./track-fixture.ts";
import { RoomClient } from "../room-client.ts";
import { ShareScreenView } from "./share-screen-view.ts";

let fixture: ComponentFixture<ShareScreenView>;
let view: ShareScreenView;
let element: HTMLElement;

async function show(inputs: Partial<ShareScreenView> = {}) {
  fixture = TestBed.createComponent(ShareScreenView);
  view = fixture.componentInstance;
  element = fixture.nativeElement as HTMLElement;
  Object.assign(element.style, { width: "800px", height: "450px" });
  for (const [name, value] of Object.entries({ peerId: "ana00000", videoTrack: colourTrack(), ...inputs }))
    fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
}

/**
 * The events bubble, so a listener on an element around the video gets them too.
 */
const drag = (type: string, clientX: number, clientY: number) =>
  element.querySelector("video")?.dispatchEvent(new PointerEvent(type, { clientX, clientY, bubbles: true }));
const place = () => {
  const { left, top } = view.player.nativeElement.style;
  return [Number.parseFloat(left), Number.parseFloat(top)];
};

beforeEach(() => {
  TestBed.inject(RoomClient).PS_peers.push(peer("Ana"));
});

it("is magnified by the chosen factor and dragged as far as the picture covers the box", async () => {
  await show();
  element.querySelector<HTMLElement>(".zoom")?.click();
  fixture.detectChanges();
  expect(
    [...element.querySelectorAll(".factor:not(.zoom)")].slice(0, 5).map((entry) => entry.textContent.trim()),
  ).toEqual(["3", "2.5", "2", "1.5", "1"]);
  view.setZoomVideoSpeed(2);
  fixture.detectChanges();
  expect(place()).toEqual([-200, -112.5]);
  expect(view.player.nativeElement.getBoundingClientRect().width).toBe(1600);

  drag("pointerdown", 400, 200);
  drag("pointermove", 350, 900);
  // The 50 pixels to the left are followed, from -200 to -250, but the 700 downwards leave the top
  // where it was.
  expect(place()).toEqual([-250, -112.5]);
  drag("pointerup", 350, 900);
  // With the pointer up, further moves change nothing.
  drag("pointermove", 300, 200);
  expect(place()).toEqual([-250, -112.5]);
  element.querySelector(".controls")?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  drag("pointermove", -50, 0);
  expect(place(), "a press beside the picture doesn't drag it").toEqual([-250, -112.5]);

  // At factor 1 the offset goes back to zero, and the drag that follows has nothing to uncover.
  view.setZoomVideoSpeed(1);
  expect(place()).toEqual([0, 0]);
  drag("pointerdown", 400, 200);
  drag("pointermove", 300, 100);
  expect(place()).toEqual([0, 0]);
});

it("opens over a phone's page and gives it back as it was", async () => {
  // A value unlike the default shows that the old one is put back, and not just `hidden` taken
  // away.
  document.body.style.overflow = "scroll";
  TestBed.inject(RoomClient).totalRecordCount = 1;
  await show({ mobileMode: true, startMobileFullScreen: true });
  const closed = vi.fn();
  view.mobileFullScreenClosed.subscribe(closed);
  // Opening waits for a timer set in `ngOnInit`, so the state is polled for.
  await expect.poll(() => view.mobileFullScreen).toBe(true);
  fixture.detectChanges();
  expect(document.body.style.overflow).toBe("hidden");
  expect(element.textContent).toContain("Ana's shared screen");
  expect(element.textContent).toContain("Someone is recording");

  element.querySelector<HTMLElement>('[aria-label="Close shared screen"]')?.click();
  expect(view.mobileFullScreen).toBe(false);
  // The Escape handler finds the view closed and must not emit a second time.
  document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  expect(closed).toHaveBeenCalledTimes(1);
  expect(document.body.style.overflow).toBe("scroll");
});
