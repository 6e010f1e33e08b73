/*
 * Renders the caption bar beside a name tile in a host of fixed size and checks by real layout
 * that the bar ends up above the name. The positions are compared twice: first the two overlap,
 * then the overlap has to go away within five seconds.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { roomWith } from "../room/room-fixture.ts";
import { TileName } from "../room/tiles/tile-name.ts";
import { LiveCaptionBarComponent } from "./live-caption-bar.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LiveCaptionBarComponent, TileName],
  template: `
    <tile-name name="Ana" />
    <live-caption-bar />
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      width: 380px;
      height: 600px;
    }
    tile-name {
      position: absolute;
      bottom: 20px;
      left: 40px;
    }
  `,
})
class Room {}

it("stands above the names at the lower edge", async () => {
  localStorage.clear();
  const { room, me } = roomWith("Ana");
  me.isCCDisplaying = true;
  room.currentSpeaker1Data = { peerId: "ana", peerName: "Ana", message: "Hello" } as typeof room.currentSpeaker1Data;
  const fixture = TestBed.createComponent(Room);
  const element = fixture.nativeElement as HTMLElement;
  // Each reading runs change detection first, so polling also drives the bar on. A missing element
  // gives NaN, which fails both comparisons, so an absent bar can't pass the test.
  const edgeOf = (selector: string, side: "top" | "bottom") => {
    fixture.detectChanges();
    return element.querySelector(selector)?.getBoundingClientRect()[side] ?? NaN;
  };
  expect(edgeOf("section", "bottom")).toBeGreaterThan(edgeOf("tile-name", "top"));
  await expect.poll(() => edgeOf("section", "bottom") < edgeOf("tile-name", "top"), { timeout: 5000 }).toBe(true);
});
