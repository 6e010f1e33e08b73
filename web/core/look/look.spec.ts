/*
 * Draws common controls in a real browser and measures them: the contrast of text in the light and
 * dark look, then positions and height. `show` sets the look and returns a finder for the drawn
 * elements; `contrastOf` compares an element's text colour with the ground that `backgroundOf`
 * finds.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { MatButton } from "@angular/material/button";
import { MatChip } from "@angular/material/chips";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { afterEach, describe, expect, it } from "vitest";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatChip, MatFormField, MatInput, MatLabel],
  template: `
    <div class="card" style="padding: 16px">
      <button matButton="filled">Join</button>
      <button matButton="tonal">Details</button>
      <button matButton="outlined">Copy link</button>
      <button matButton="filled" class="vimo-danger">End</button>
      <mat-chip>Host</mat-chip>
      <mat-form-field><mat-label>Email</mat-label><input matInput value="maya@example.com" /></mat-form-field>
      <p class="muted">Help</p>
    </div>
  `,
})
class Controls {}

const root = document.documentElement;
// The class sits on the root element, which outlasts the component of a test.
afterEach(() => root.classList.remove("vimo-dark"));

function show(theme: string) {
  root.classList.toggle("vimo-dark", theme === "dark");
  const fixture = TestBed.createComponent(Controls);
  fixture.detectChanges(); // a field draws its label only with the second redraw
  const page: HTMLElement = fixture.nativeElement;
  return (selector: string) => page.querySelector(selector) as HTMLElement;
}

/** Red, green, blue and opacity, from any notation that the browser gives. */
function paint(color: string) {
  // The one pixel starts out transparent, so a see-through colour keeps its low opacity in the
  // result. Each value is from 0 to 255.
  const canvas = new OffscreenCanvas(1, 1).getContext("2d") as OffscreenCanvasRenderingContext2D;
  canvas.fillStyle = color;
  canvas.fillRect(0, 0, 1, 1);
  return [...canvas.getImageData(0, 0, 1, 1).data] as [number, number, number, number];
}

/**
 * Climbs to the first ancestor that is practically opaque, with an opacity above 250 of 255. A
 * button without a background is thus measured against the card behind it. The root's colour is
 * taken as it is.
 */
function backgroundOf(element: Element): string {
  const { backgroundColor } = getComputedStyle(element);
  return paint(backgroundColor)[3] > 250 || !element.parentElement
    ? backgroundColor
    : backgroundOf(element.parentElement);
}

/**
 * Relative luminance as WCAG defines it, from 0 for black to 1 for white.
 */
function luminance(color: string) {
  const [red, green, blue] = paint(color).map((value) => {
    const part = value / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/**
 * The lighter one is divided by the darker one, whichever is the text: black on white gives 1.05 /
 * 0.05 = 21, equal colours give 1.
 */
function contrastOf(element: Element) {
  const [text, ground] = [luminance(getComputedStyle(element).color), luminance(backgroundOf(element))];
  return (Math.max(text, ground) + 0.05) / (Math.min(text, ground) + 0.05);
}

describe.each(["light", "dark"])("controls in the %s look", (theme) => {
  it.each([
    "[matButton=filled]",
    "[matButton=tonal]",
    "[matButton=outlined]",
    ".vimo-danger",
    ".mdc-evolution-chip__text-label",
    "input",
    "label",
    ".muted",
  ])("%s can be read", (selector) => {
    expect(contrastOf(show(theme)(selector))).toBeGreaterThanOrEqual(4.5);
  });
});

it("labels stand above their fields, buttons are 40 high", () => {
  const find = show("light");
  expect(find("label").getBoundingClientRect().bottom).toBeLessThanOrEqual(find("input").getBoundingClientRect().top);
  expect(find("[matButton=filled]").offsetHeight).toBe(40);
});
