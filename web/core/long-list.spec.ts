/*
 * Checks in a real layout that `LongList` draws few of its 2000 items and still takes the height
 * of all. The page puts a heading of variable height above the list, both in a box that scrolls.
 * Drawing follows scrolling and layout with a delay, so the tests poll after each change.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { By } from "@angular/platform-browser";
import { expect, it } from "vitest";
import { LongList } from "./long-list.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LongList],
  template: `
    <div class="scroll" style="height: 300px; overflow: auto">
      <h1 [style.height.px]="above">Above</h1>
      <div [longList]="items" #list="longList" [itemHeight]="50" [columnsOf]="columnsOf">
        @for (item of list.shown; track item) {
          <p role="listitem">{{ item }}</p>
        }
      </div>
    </div>
  `,
})
class Page {
  above = 100;
  items = Array.from({ length: 2000 }, (_, item) => `Item ${String(item)}`);
  /**
   * Two columns at any width, so 2000 items always make 1000 rows of 50 pixels.
   */
  columnsOf = () => 2;
}

it("draws only the items in sight, and keeps the height of all", async () => {
  const page = TestBed.createComponent(Page);
  await page.whenStable();
  const element = page.nativeElement as HTMLElement;
  const scroll = element.querySelector(".scroll") as HTMLElement;
  const items = () => [...element.querySelectorAll("[role=listitem]")].map((item) => item.textContent);

  // The heading's 100 and the rows' 50,000 pixels; padding stands in for the rows that aren't
  // drawn.
  expect(scroll.scrollHeight).toBe(100 + 1000 * 50);
  expect(items()[0]).toBe("Item 0");
  // A loose limit, as the list goes by the window's height and not by the box's 300 pixels.
  expect(items().length).toBeLessThan(200);

  scroll.scrollTop = scroll.scrollHeight;
  await expect.poll(() => items().at(-1)).toBe("Item 1999");
  expect(items().length).toBeLessThan(200);
  expect(scroll.scrollHeight).toBe(100 + 1000 * 50);
});

it("scrolls to an item that isn't drawn yet", async () => {
  const page = TestBed.createComponent(Page);
  await page.whenStable();
  const { nativeElement } = page as { nativeElement: HTMLElement };
  // Item 1000 is in row 500, so its top is 25,000 pixels down the list.
  page.debugElement.query(By.directive(LongList)).injector.get(LongList).scrollTo(1000);
  await expect.poll(() => nativeElement.innerText).toContain("Item 1000\n");
  const [item] = [...nativeElement.querySelectorAll("p")].filter(({ innerText }) => innerText === "Item 1000");
  const edge = nativeElement.querySelector(".scroll")?.getBoundingClientRect().bottom ?? 0;
  // Coming from above, the nearest place in sight is at the lower edge of the box, and the smooth
  // scrolling takes a while to get there.
  await expect.poll(() => item?.getBoundingClientRect().bottom).toBeCloseTo(edge, 0);
});

it("draws items that come into sight because what stood above them went", async () => {
  const page = TestBed.createComponent(Page);
  // In a window 800 pixels high, the end would be (800 - 5000) / 50 + 2 = -82 rows, which is
  // raised to 0, so nothing is drawn.
  page.componentInstance.above = 5000;
  await page.whenStable();
  const element = page.nativeElement as HTMLElement;
  await expect.poll(() => element.querySelector("[role=listitem]")).toBeNull();
  page.componentInstance.above = 0;
  // The test scrolls nothing here. The check of the page makes the list look again in the next
  // frame.
  page.changeDetectorRef.markForCheck();
  await expect.poll(() => element.querySelector("[role=listitem]")?.textContent).toBe("Item 0");
});
