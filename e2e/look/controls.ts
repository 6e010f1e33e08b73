// Buttons, links and fields that can't be pressed where they are seen. Runs in the browser.
import { comesOut, coversOnPurpose } from "./covers.ts";
import { areaOf, called, heightOf, isSeen, sightOf, styleOf, widthOf } from "./scene.ts";

const controls =
  "a[href], button, input, select, textarea, [role=button], [role=link], [role=tab], [role=menuitem], [role=option], [role=checkbox], [role=radio], [role=switch], [role=slider]";
const written =
  "textarea, select, input:not([type=checkbox], [type=radio], [type=range], [type=color], [type=file], [type=button])";
/** Places of a control that are pressed, as shares of its width and height. */
const across = [0.1, 0.37, 0.63, 0.9];
const down = [0.15, 0.5, 0.85];
/** The share of them that may be covered, as a small control may sit on the corner of a larger one. */
const mostTaken = 1 / 3;

export function* faultsOfControls() {
  for (const control of document.querySelectorAll<HTMLElement>(controls)) {
    if (!isSeen(control) || control.matches(":disabled, [aria-disabled=true], [inert] *, [aria-hidden=true] *"))
      continue;
    if (innerWidth < 820 && control.matches(written) && parseFloat(styleOf(control).fontSize) < 16)
      yield `${called(control)} makes a phone zoom in: its letters have ${styleOf(control).fontSize}`;
    const whole = control.getBoundingClientRect();
    if (whole.width < 6 || whole.height < 6) continue;
    const sight = sightOf(control, whole);
    const { box, cut } = sight;
    const missing = Math.round(100 - (areaOf(box) / areaOf(whole)) * 100);
    if (cut && missing > 15) {
      yield `${called(control)} is cut: ${String(missing)} % of it lies outside of ${called(cut)}`;
      continue;
    }
    if (widthOf(box) < 4 || heightOf(box) < 4) continue;
    const taken = new Map<Element, number>();
    for (const x of across)
      for (const y of down) {
        const hit = document.elementFromPoint(box.left + widthOf(box) * x, box.top + heightOf(box) * y);
        if (hit && !belongs(hit, control, isCorner(x, y))) taken.set(hit, (taken.get(hit) ?? 0) + 1);
      }
    const covers = [...taken].filter(([cover]) => !coversOnPurpose(cover, control) && !comesOut(whole, sight, cover));
    const points = covers.reduce((sum, [, count]) => sum + count, 0);
    const [most] = covers.toSorted(([, a], [, b]) => b - a);
    if (most && points / (across.length * down.length) >= mostTaken)
      yield `${called(control)} lies under ${called(most[0])}, which takes ${String(points)} of 12 presses`;
  }
}

const isCorner = (x: number, y: number) => (x < 0.2 || x > 0.8) && y !== 0.5;

/** Whether a press there reaches the control, or misses only its round edge. */
function belongs(hit: Element, control: HTMLElement, isAtCorner: boolean) {
  if (control.contains(hit) || (isAtCorner && hit.contains(control))) return true;
  const label = hit.closest("label");
  return !!label && (label.control === control || label.contains(control));
}
