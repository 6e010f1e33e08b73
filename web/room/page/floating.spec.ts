/*
 * Tests Floating with real layout: small host components hold the windows, and places are read
 * from their rectangles and z-index. Moves go through key and pointer events, stacking through
 * focus and Layers. Floating opens its windows in a microtask, so tests of the stacking order wait
 * for one after drawing.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { Layers } from "../client/layers.ts";
import { SidePanel } from "../client/side-panel.ts";
import { roomWith } from "../room-fixture.ts";
import { Floating } from "./floating.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Floating],
  template: `<section floating="poll">
    <header>Poll</header>
    <p>Yes or no?</p>
  </section>`,
  styles: `
    :host {
      position: relative;
      display: block;
      width: 800px;
      height: 600px;
    }
    section {
      width: 300px;
      height: 200px;
    }
  `,
})
class Room {}

/**
 * Captions are drawn last on purpose: they must still open below the transcript, so the order in
 * the template can't be what decides.
 */
@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Floating],
  template: `
    <section floating="transcript"><textarea></textarea></section>
    @if (hasPoll) {
      <section floating="poll"><button>Yes</button></section>
    }
    <section floating="captions">Hello</section>
  `,
})
class FullRoom {
  hasPoll = false;
}

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Floating],
  template: `
    <section floating="notes"><textarea></textarea><button>Save</button></section>
    @if (hasPoll) {
      <section floating="poll">Yes or no?</section>
    }
  `,
})
class SmallRoom {
  hasPoll = true;
}

function floatingPoll() {
  const fixture = TestBed.createComponent(Room);
  fixture.detectChanges();
  const room = fixture.nativeElement as HTMLElement;
  const poll = room.querySelector("section") as HTMLElement;
  // Draws first, as a new place reaches the element only through its host bindings.
  const at = () => {
    fixture.detectChanges();
    const [outer, inner] = [room.getBoundingClientRect(), poll.getBoundingClientRect()];
    return [inner.left - outer.left, inner.top - outer.top].map(Math.round);
  };
  // Sent to the window itself, as keys from inside it count only on a `grip`.
  const press = (key: string, times = 1) => {
    for (let turn = 0; turn < times; turn++) poll.dispatchEvent(new KeyboardEvent("keydown", { key }));
  };
  return { room, poll, at, press };
}

// Floating keeps its place in the session storage, so one test's moves would otherwise be where
// the next begins.
beforeEach(() => {
  sessionStorage.clear();
  roomWith();
  TestBed.inject(SidePanel).roomWidth = 800;
});

afterEach(() => void vi.unstubAllGlobals());

it("is moved by arrow keys, keeps its place, and stays in a room that gets smaller", () => {
  const { room, at, press } = floatingPoll();
  // 800 - 300 - 2 × 12 leaves 476 pixels to move across, and 600 - 200 - 24 leaves 376 down. The
  // middle is thus at 12 + 238 and 12 + 188.
  expect(at()).toEqual([250, 200]);
  press("ArrowRight");
  press("ArrowUp");
  expect(at()).toEqual([260, 190]);
  press("ArrowRight", 30);
  expect(at()).toEqual([488, 190]);
  room.style.width = "400px";
  // The place is kept as a share, here 1 of what is now 76 pixels: 12 + 76.
  expect(at()).toEqual([88, 190]);
  expect(floatingPoll().at()).toEqual([488, 190]);
});

it("is dragged by its header alone", () => {
  const { poll, at } = floatingPoll();
  const drag = (from: Element | null) => {
    let held = false;
    // The browser refuses to capture a pointer that isn't really pressed, so both methods are
    // replaced.
    poll.setPointerCapture = () => (held = true);
    poll.hasPointerCapture = () => held;
    from?.dispatchEvent(new PointerEvent("pointerdown", { clientX: 0, clientY: 0, bubbles: true }));
    from?.dispatchEvent(new PointerEvent("pointermove", { clientX: -30, clientY: 50, bubbles: true }));
  };
  drag(poll.querySelector("p"));
  expect(at()).toEqual([250, 200]);
  drag(poll.querySelector("header"));
  expect(at()).toEqual([220, 250]);
});

it("is the side panel at the right edge, until it is pulled away or another panel opens", () => {
  const panel = TestBed.inject(SidePanel);
  panel.roomWidth = 1416;
  const { at, press } = floatingPoll();
  press("ArrowRight", 50);
  expect([panel.shown, panel.taken]).toEqual(["poll", 610]);
  press("ArrowLeft");
  // One step left is 10 / 476 = 0.021, more than the 8 pixels that hold a docked window, so it
  // floats again at 12 + 466.
  expect([panel.shown, at()]).toEqual([null, [478, 200]]);
  press("ArrowRight");
  panel.show("chat");
  // The poll returns to its first place, in the middle of what the chat leaves free.
  expect(at()).toEqual([250 - panel.taken / 2, 200]);
});

it("lies on top when it was opened or touched last, but comes over nothing that somebody writes in", async () => {
  const fixture = TestBed.createComponent(FullRoom);
  const room = fixture.nativeElement as HTMLElement;
  const order = async () => {
    fixture.detectChanges();
    await Promise.resolve(); // layers are sorted once all are drawn
    fixture.detectChanges();
    const layerOf = (element: Element) => Number(getComputedStyle(element).zIndex);
    const sections = [...room.querySelectorAll("section")].sort((one, other) => layerOf(one) - layerOf(other));
    // From the lowest to the topmost.
    return sections.map((section) => section.getAttribute("floating")).join();
  };
  const show = (hasPoll: boolean) => {
    fixture.componentInstance.hasPoll = hasPoll;
    return order();
  };
  expect(await show(false)).toBe("captions,transcript");
  expect(await show(true)).toBe("captions,transcript,poll");
  room.querySelector("textarea")?.focus();
  expect(await order()).toBe("captions,poll,transcript");
  await show(false);
  // Opened while the textarea has the focus, the poll goes to the very bottom and waits there for
  // the blur.
  expect(await show(true)).toBe("poll,captions,transcript");
  room.querySelector("textarea")?.blur();
  expect(await order()).toBe("captions,transcript,poll");
});

it("comes to the front when its button is pressed while another one hides it", async () => {
  vi.stubGlobal("innerWidth", 390);
  const layers = TestBed.inject(Layers);
  const fixture = TestBed.createComponent(SmallRoom);
  fixture.detectChanges();
  await Promise.resolve();
  // Opened last, the poll is in front and needs no uncovering. The notes are hidden, so the first
  // call brings them up and the second finds them there, which in turn hides the poll.
  expect(["poll", "notes", "notes", "poll"].map((name) => layers.uncover(name))).toEqual([false, true, false, true]);
});

it("comes to the front also when the press on its button ends what was being written over it", async () => {
  vi.stubGlobal("innerWidth", 390);
  const layers = TestBed.inject(Layers);
  const fixture = TestBed.createComponent(SmallRoom);
  fixture.componentInstance.hasPoll = false;
  fixture.detectChanges();
  await Promise.resolve();
  const notes = fixture.nativeElement as HTMLElement;
  notes.querySelector("textarea")?.focus();
  fixture.componentInstance.hasPoll = true;
  fixture.detectChanges();
  await Promise.resolve();
  const save = notes.querySelector("button");
  // The focus moves within the notes, so the poll goes on waiting.
  save?.focus();
  expect(layers.uncover("notes"), "nothing came over the button").toBe(false);
  save?.blur();
  // The blur has already raised the poll, but it counts as hidden until the press ends. Otherwise
  // its own button would take it for open.
  expect(layers.uncover("poll")).toBe(true);
  // This click ends the press, and from here the poll counts as shown.
  document.body.click();
  expect(layers.uncover("poll")).toBe(false);
});
