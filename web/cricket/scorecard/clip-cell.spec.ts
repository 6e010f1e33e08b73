/*
 * Renders a cell for each row of the table and compares its whole text with what a viewer reads.
 * Icon names count as text, so "playlist_play" stands for the button that plays all.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { ClipCell } from "./clip-cell.ts";

it.each([
  ["none", 0, false, "-"],
  ["one", 1, false, "6"],
  ["all of three, and a way to play them all", 3, false, "6 6 6 playlist_play"],
  ["three of five, and the rest behind a menu", 5, false, "6 6 6 +2"],
  ["the count alone on a phone", 5, true, "5"],
])("shows %s", (_, count, isNarrow, text) => {
  const cell = TestBed.createComponent(ClipCell);
  for (const [name, value] of Object.entries({ player: "Ann", of: "sixes", count, isNarrow, mayChoose: true }))
    cell.componentRef.setInput(name, value);
  cell.detectChanges();
  // Runs of template line breaks and indents become single spaces, so the marks read "6 6 6".
  expect((cell.nativeElement as HTMLElement).textContent?.replace(/\s+/g, " ").trim()).toBe(text);
});
