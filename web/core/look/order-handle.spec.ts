/*
 * Mounts a small drag-and-drop list of names with an order handle in each row and drives it in a
 * real browser page, first by arrow keys, then by the menu. Each move arrives as a drop event, for
 * which the list reorders its own array, so the test reads the outcome from that array and from
 * the focus.
 */
import { type CdkDragDrop, CdkDrag, CdkDropList, moveItemInArray } from "@angular/cdk/drag-drop";
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { page, userEvent } from "vitest/browser";
import { OrderHandle } from "./order-handle.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkDrag, CdkDropList, OrderHandle],
  template: `
    <ul cdkDropList (cdkDropListDropped)="drop($event)">
      @for (row of rows; track $index) {
        <li cdkDrag><order-handle [what]="row" /></li>
      }
    </ul>
  `,
})
class Rows {
  readonly rows = ["Ana", "Bo", "Cy"];
  drop = ({ previousIndex, currentIndex }: CdkDragDrop<unknown>) =>
    moveItemInArray(this.rows, previousIndex, currentIndex);
}

it("takes a row up and down without a pointer, or with presses alone, and keeps the focus", async () => {
  const fixture = TestBed.createComponent(Rows);
  fixture.autoDetectChanges();
  const { rows } = fixture.componentInstance;
  const ana = page.getByRole("button", { name: "Move Ana" });
  (ana.element() as HTMLElement).focus();
  // Ana goes from place 0 to 1 to 2 with the first keys. The third press finds no row below, so
  // the order stays "Bo Cy Ana" and the focus too.
  for (const keys of ["[ArrowDown][ArrowDown]", "[ArrowDown]"]) {
    await userEvent.keyboard(keys);
    await expect.element(ana).toHaveFocus();
    expect(rows.join(" ")).toBe("Bo Cy Ana");
  }
  await userEvent.click(ana);
  await userEvent.click(page.getByRole("menuitem", { name: "Move up" }));
  await expect.element(ana).toHaveFocus();
  expect(rows.join(" ")).toBe("Bo Ana Cy");
});
