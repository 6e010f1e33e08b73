/*
 * Draws a real list of rows 20 pixels high, five of them in sight, and checks which row is on top
 * after rows come or go. The steps build on each other, so their order matters.
 */
import { ChangeDetectionStrategy, Component, viewChild } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { EndInView } from "./end-in-view.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EndInView],
  template: `
    <div endInView style="height: 100px; overflow: auto">
      @for (row of rows; track row) {
        <p style="height: 20px; margin: 0">{{ row }}</p>
      }
    </div>
  `,
})
class Rows {
  readonly end = viewChild.required(EndInView);
  rows: number[] = [];
}

it("follows its end, or keeps the place to which somebody has scrolled, whatever comes and goes above it", async () => {
  const fixture = TestBed.createComponent(Rows);
  const list = (fixture.nativeElement as HTMLElement).firstElementChild as HTMLElement;
  const firstInSight = (from: number, to: number) => {
    fixture.componentInstance.rows = Array.from({ length: to - from }, (_, index) => from + index);
    fixture.detectChanges();
    // With rows 200 to 249 the end is at 900 pixels: 900 / 20 + 200 = 245.
    return Math.round(list.scrollTop / 20) + from;
  };
  const scroll = async (row: number) => {
    // Scroll events come later, and the directive notes its place on them. The wait would never
    // end if the list already stood there.
    const scrolled = new Promise((done) => list.addEventListener("scroll", done, { once: true }));
    list.scrollTop = 20 * row;
    await scrolled;
  };
  expect(firstInSight(200, 250)).toBe(245);
  expect(firstInSight(200, 260)).toBe(255);
  for (const first of [150, 100]) {
    await scroll(0);
    expect(firstInSight(first, 260), "earlier ones come").toBe(first + 50);
  }
  expect(firstInSight(110, 270), "the first ones go").toBe(150);
  await scroll(20);
  expect(firstInSight(110, 280)).toBe(130);
  fixture.componentInstance.end().toEnd();
  expect(firstInSight(110, 290)).toBe(285);
});
