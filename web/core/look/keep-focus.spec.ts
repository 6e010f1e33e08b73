/*
 * Checks where the focus goes when the focused button is disabled or removed. The tests of
 * `keepFocus` change plain elements by hand, those of `HoldsFocus` draw small components. Elements
 * have to be in `document.body`, as others can't have the focus, and results are polled because
 * the browser and the mutation observers act later than the change.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it } from "vitest";
import { HoldsFocus } from "./holds-focus.ts";
import { keepFocus } from "./keep-focus.ts";

afterEach(() => document.body.replaceChildren());

// The second value selects the element that is marked as busy: the button itself, the paragraph
// around it, or none, in which case the focus stays lost.
it.each([
  ["had to wait for its own work", "button", true],
  ["had to wait for work that it shares with others", "p", true],
  ["had nothing to do", "", false],
])("a button that %s gets the focus back: %s", async (_, busy, isBack) => {
  keepFocus();
  document.body.innerHTML = "<p><button>Send</button></p>";
  const button = document.querySelector("button") as HTMLButtonElement;
  const worker = busy ? document.querySelector(busy) : null;
  button.focus();
  worker?.setAttribute("aria-busy", "true");
  // Follows `aria-busy` in the same turn: the observer runs after both and remembers a focused
  // button only if it is disabled or inert by then.
  button.disabled = true;
  await expect.poll(() => document.activeElement).toBe(document.body);
  worker?.setAttribute("aria-busy", "false");
  // Also before the observer runs, as a button that is still disabled doesn't get the focus.
  button.disabled = false;
  // Observers have run by the time a timer fires. Polling couldn't show that nothing happens in
  // the third case.
  await new Promise((changed) => setTimeout(changed));
  expect(document.activeElement === button).toBe(isBack);
});

it("a button that can't be pressed again leaves the focus to its panel", async () => {
  keepFocus();
  document.body.innerHTML = '<section tabindex="-1"><p><button>Reveal</button></p></section>';
  const [panel, steps, button] = [...document.querySelectorAll<HTMLElement>("section, p, button")];
  button?.focus();
  steps?.setAttribute("aria-busy", "true");
  button?.setAttribute("disabled", "");
  await expect.poll(() => document.activeElement).toBe(document.body);
  steps?.removeAttribute("aria-busy");
  await expect.poll(() => document.activeElement).toBe(panel);
});

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [HoldsFocus],
  template: `
    <section holdsFocus tabindex="-1">
      @if (step === 1) {
        <button (click)="step = 2">Continue</button>
      }
    </section>
  `,
})
class Steps {
  step = 1;
}

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [HoldsFocus],
  template: `
    <section holdsFocus=".admit" tabindex="-1">
      @for (name of names; track name) {
        <p>
          <button class="admit" (click)="answer(name)">{{ name }}</button>
          <button class="remove" (click)="answer(name)">Remove {{ name }}</button>
        </p>
      }
    </section>
  `,
})
class Waiting {
  names = ["Ana", "Bo", "Cy", "Di"];
  answer = (name: string) => (this.names = this.names.filter((other) => other !== name));
}

it("who answers people one after the other by keys goes on with the next one", async () => {
  const fixture = TestBed.createComponent(Waiting);
  fixture.autoDetectChanges();
  const page = fixture.nativeElement as HTMLElement;
  document.body.append(page);
  // `click()` alone doesn't move the focus, and `HoldsFocus` notes the button's place on
  // `focusin`.
  const press = (name: string) => {
    const button = [...page.querySelectorAll("button")].find(({ textContent }) => textContent === name);
    button?.focus();
    button?.click();
  };
  const focused = () =>
    document.activeElement?.matches("section") ? "the panel" : document.activeElement?.textContent;
  // Bo is at index 1 of the `.admit` buttons; once he is gone, Cy is there.
  press("Bo");
  await expect.poll(focused).toBe("Cy");
  // Di was at index 2 of three. Nothing is there afterwards, so the last button, Cy, is taken.
  press("Di");
  await expect.poll(focused).toBe("Cy");
  press("Remove Ana");
  await expect.poll(focused, { message: "nobody is removed by another press" }).toBe("the panel");
});

it("a panel has the focus when its button is gone with the press", async () => {
  const fixture = TestBed.createComponent(Steps);
  fixture.autoDetectChanges();
  const page = fixture.nativeElement as HTMLElement;
  document.body.append(page);
  const button = page.querySelector("button");
  button?.focus();
  button?.click();
  await expect.poll(() => document.activeElement).toBe(page.querySelector("section"));
});
