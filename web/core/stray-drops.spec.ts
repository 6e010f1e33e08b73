/*
 * Drops a link or a file on a real element, and checks whether the page's listeners have cancelled
 * the event.
 */
import { expect, it } from "vitest";
import { refuseStrayDrops } from "./stray-drops.ts";

refuseStrayDrops();

it.each([
  ["a link", "div", true],
  ["a link", "input", false],
  ["a link", "textarea", false],
  ["a file", "div", true],
  ["a file", "textarea", true],
])("where %s is dropped on a %s, the page refuses it: %s", (what, where, isRefused) => {
  const data = new DataTransfer();
  if (what === "a file") data.items.add(new File(["One"], "one.pdf"));
  else data.setData("text/uri-list", "https://example.org/");
  const place = document.createElement(where);
  document.body.append(place);
  // It has to bubble to reach the listeners on the window, and be cancelable, or
  // `defaultPrevented` would stay false.
  const drop = new DragEvent("drop", { bubbles: true, cancelable: true, dataTransfer: data });
  place.dispatchEvent(drop);
  place.remove();
  expect(drop.defaultPrevented).toBe(isRefused);
});
