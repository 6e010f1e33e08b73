import { debounceTime, fromEvent, of, startWith, take } from "rxjs";
import { fields } from "../keys.ts";

const pause = 1500;

/** Resolves at once, or when the user pauses in typing: a dialog that comes unasked would take their next words. */
export const pauseInTyping = () =>
  document.activeElement?.matches(fields)
    ? fromEvent(document, "input").pipe(startWith(null), debounceTime(pause), take(1))
    : of(null);
