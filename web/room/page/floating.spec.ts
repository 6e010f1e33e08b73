import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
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

function floatingPoll() {
  const fixture = TestBed.createComponent(Room);
  fixture.detectChanges();
  const room = fixture.nativeElement as HTMLElement;
  const poll = room.querySelector("section") as HTMLElement;
  const at = () => {
    fixture.detectChanges();
    const [outer, inner] = [room.getBoundingClientRect(), poll.getBoundingClientRect()];
    return [inner.left - outer.left, inner.top - outer.top].map(Math.round);
  };
  return { room, poll, at };
}

beforeEach(() => {
  sessionStorage.clear();
  roomWith();
});

it("is moved by arrow keys, keeps its place, and stays in a room that gets smaller", () => {
  const { room, poll, at } = floatingPoll();
  expect(at()).toEqual([250, 200]);
  const press = (key: string) => poll.dispatchEvent(new KeyboardEvent("keydown", { key }));
  press("ArrowRight");
  press("ArrowUp");
  expect(at()).toEqual([274, 176]);
  for (let turn = 0; turn < 20; turn++) press("ArrowRight");
  expect(at()).toEqual([488, 176]);
  room.style.width = "400px";
  expect(at()).toEqual([88, 176]);
  expect(floatingPoll().at()).toEqual([488, 176]);
});

it("is dragged by its header alone", () => {
  const { poll, at } = floatingPoll();
  const drag = (from: Element | null) => {
    let held = false;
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
