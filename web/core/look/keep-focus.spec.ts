import { afterEach, expect, it } from "vitest";
import { keepFocus } from "./keep-focus.ts";

afterEach(() => document.body.replaceChildren());

it.each([
  ["had to wait for its work", true],
  ["had nothing to do", false],
])("a button that %s gets the focus back: %s", async (_, isBusy) => {
  keepFocus();
  const button = document.createElement("button");
  document.body.append(button);
  button.focus();
  button.ariaBusy = String(isBusy);
  button.disabled = true;
  await expect.poll(() => document.activeElement).toBe(document.body);
  button.ariaBusy = "false";
  button.disabled = false;
  await new Promise((changed) => setTimeout(changed));
  expect(document.activeElement === button).toBe(isBusy);
});
