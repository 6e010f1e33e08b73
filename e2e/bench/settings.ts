import type { Locator } from "@playwright/test";
import { inWorld } from "../visitors.ts";

const tries = 5;

/** Milliseconds from a touch on an element until something else is there. */
const waitAfter = (touched: Locator, wanted: string) =>
  touched.evaluate(async (element: HTMLElement, selector) => {
    const began = performance.now();
    element.focus();
    element.click();
    while (!document.querySelector(selector)) await new Promise((next) => requestAnimationFrame(next));
    return performance.now() - began;
  }, wanted);

/** How long somebody waits who looks for their time zone. */
export const measure = () =>
  inWorld(async ({ host }) => {
    const dialogs: number[] = [];
    const lists: number[] = [];
    for (let turn = 0; turn <= tries; turn++) {
      await host.getByRole("button", { name: /^Account of/ }).click();
      const entry = host.getByRole("menuitem", { name: "General settings" });
      const dialog = await waitAfter(entry, "app-general-settings-dialog input:enabled");
      await host.locator(".mdc-dialog--open:not(.mdc-dialog--opening)").waitFor(); // it has come to rest
      const list = await waitAfter(host.getByLabel("Time Zone"), "mat-option:nth-child(400)");
      await host.keyboard.press("Escape");
      await host.getByRole("button", { name: "Cancel" }).click();
      await host.getByRole("dialog").waitFor({ state: "hidden" });
      if (turn) dialogs.push(dialog); // the first one loads the code
      if (turn) lists.push(list);
    }
    const median = (times: number[]) => `${times.sort((a, b) => a - b)[Math.floor(tries / 2)]?.toFixed(0) ?? NaN} ms`;
    return [
      { name: "General settings, from the click to the usable dialog", value: median(dialogs) },
      { name: "List of all time zones, from the click", value: median(lists) },
    ];
  });
