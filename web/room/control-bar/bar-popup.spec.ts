/*
 * Checks in a browser how the popup takes, returns or leaves alone the keyboard focus, and when it
 * closes. A small host component puts a text box, a bar button and a popup with one checkbox on
 * the page, and the helpers find them by aria-label. As the overlay comes and goes with rendering,
 * the tests poll for it instead of looking once. The current host is shared through one variable,
 * which is set before each test and used afterwards to close the popup.
 */
import { ChangeDetectionStrategy, Component, ViewChild } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { BarButton } from "./bar-button.ts";
import { BarPopup } from "./bar-popup.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, BarPopup],
  template: `
    <textarea aria-label="Message" style="display: block; margin-bottom: 200px"></textarea>
    <button barButton icon="hearing" aria-label="Echo" [popup]="popup"></button>
    <bar-popup #popup label="Echo"
      ><ng-template><input type="checkbox" aria-label="Bo" /></ng-template
    ></bar-popup>
  `,
})
class Bar {
  @ViewChild(BarPopup) popup!: BarPopup;
}

const focused = () => document.activeElement?.ariaLabel;
/**
 * The label goes into the selector without quotes, so it must be a single plain word.
 */
const find = (label: string) => document.querySelector<HTMLElement>(`[aria-label=${label}]`) as HTMLElement;
const shown = () => document.querySelector(".popup") !== null;
let bar: Bar;

beforeEach(() => {
  const fixture = TestBed.createComponent(Bar);
  document.body.append(fixture.nativeElement);
  fixture.autoDetectChanges();
  bar = fixture.componentInstance;
});

afterEach(() => {
  bar.popup.isOpen = false;
});

it("takes the focus of who opened it, and Escape gives it back", async () => {
  await userEvent.click(find("Echo"));
  await expect.poll(focused).toBe("Bo");
  await userEvent.keyboard("[Escape]");
  await expect.poll(shown).toBe(false);
  expect(focused()).toBe("Echo");
});

it("leaves the focus where a click elsewhere has put it", async () => {
  await userEvent.click(find("Echo"));
  await expect.poll(focused).toBe("Bo");
  await userEvent.click(find("Message"));
  await expect.poll(shown).toBe(false);
  // Waits one more frame, so that a late return of the focus to the button would be noticed.
  await new Promise(requestAnimationFrame);
  expect(focused()).toBe("Message");
});

it("opened by itself, it leaves the keys to who is typing", async () => {
  find("Message").focus();
  bar.popup.isOpen = true;
  await expect.poll(shown).toBe(true);
  await new Promise(requestAnimationFrame);
  expect(focused()).toBe("Message");
});

it("shown for a moment, it stays while somebody has the mouse on it", async () => {
  await userEvent.click(find("Echo"));
  await expect.poll(shown).toBe(true);
  await userEvent.hover(find("Bo"));
  bar.popup.closeUnlessUsed();
  expect(bar.popup.isOpen).toBe(true);
  await userEvent.hover(find("Message"));
  // The focus may still be on the checkbox, but that doesn't count as use: only the mouse or a
  // focused input of another type keeps the panel open.
  bar.popup.closeUnlessUsed();
  expect(bar.popup.isOpen).toBe(false);
});
