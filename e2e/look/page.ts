// All that a program can see of a page. Runs in the browser.
import { faultsOfControls } from "./controls.ts";
import { faultsOfWindow } from "./window.ts";
import { faultsOfWords } from "./words.ts";

/** Lets the browser find every element at a place, even if presses fall through it. */
const touchable = new CSSStyleSheet();
touchable.replaceSync("*, *::before, *::after { pointer-events: auto !important; }");

export function faults() {
  const found = [...faultsOfWindow(), ...faultsOfControls()];
  document.adoptedStyleSheets.push(touchable);
  try {
    return [...new Set([...found, ...faultsOfWords()])];
  } finally {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((sheet) => sheet !== touchable);
  }
}
