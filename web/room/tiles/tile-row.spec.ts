/*
 * Checks keyboard movement in a `tileRow` on a small stage with real tiles.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { peer, roomWith } from "../room-fixture.ts";
import { RemoteTile } from "./remote-tile.ts";
import { TileRow } from "./tile-row.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [RemoteTile, TileRow],
  template: `
    <div tileRow style="display: grid; grid-template-columns: 200px 200px; grid-auto-rows: 100px">
      @for (person of people; track person.id) {
        <app-peer [peer]="person" />
      }
    </div>
  `,
})
class Stage {
  /**
   * In two columns they stand as Ana and Bo over Cy and Dee, which the arrow keys below depend on.
   */
  people = ["Ana", "Bo", "Cy", "Dee"].map((name) => peer(name));
}

it("is one stop of the Tab key, and arrow keys go from tile to tile", async () => {
  roomWith();
  const stage = TestBed.createComponent(Stage);
  await stage.whenStable();
  const element = stage.nativeElement as HTMLElement;
  const stops = () => [...element.querySelectorAll('.tile[tabindex="0"]')].map((tile) => tile.ariaLabel);
  expect(stops()).toEqual(["Ana"]);

  element.querySelector<HTMLElement>(".tile")?.focus();
  // Each step starts from the tile focused by the one before. Dee is in the last row, so a second
  // ArrowDown stays there.
  for (const [key, name] of [
    ["ArrowRight", "Bo"],
    ["ArrowDown", "Dee"],
    ["ArrowDown", "Dee"],
    ["ArrowLeft", "Cy"],
    ["ArrowUp", "Ana"],
  ] as const) {
    document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
    expect(document.activeElement?.ariaLabel).toBe(name);
  }

  // Ana has the focus when she leaves, so the Tab stop must pass to a tile that remains.
  stage.componentInstance.people.shift();
  stage.detectChanges();
  expect(stops()).toEqual(["Bo"]);
});
