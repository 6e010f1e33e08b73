import { afterEach, expect, it } from "vitest";
import { keepFocus } from "./keep-focus.ts";

afterEach(() => document.body.replaceChildren());

it.each([
  ["that works", true, "BUTTON"],
  ["that has nothing to do", false, "BODY"],
])("a button %s and can be pressed again later has the focus: %s", async (_, isBusy, holder) => {
  keepFocus();
  const button = document.createElement("button");
  document.body.append(button);
  button.focus();
  for (const isDisabled of [true, false]) {
    button.ariaBusy = String(isDisabled && isBusy);
    button.disabled = isDisabled;
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  }
  expect(document.activeElement?.nodeName).toBe(holder);
});
