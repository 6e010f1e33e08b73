import { DestroyRef, inject, NgZone } from "@angular/core";

/** Gives a bar the class `away` while nobody moves or types in its area. Call it in a constructor. */
export function hideWhenIdle(bar: HTMLElement, area: EventTarget, patience = 5000) {
  let timer: ReturnType<typeof setTimeout>;
  const show = () => {
    clearTimeout(timer);
    bar.classList.remove("away");
    timer = setTimeout(() => bar.classList.add("away"), patience);
  };
  const ends = new AbortController();
  inject(NgZone).runOutsideAngular(() => {
    show();
    for (const sign of ["pointermove", "pointerdown", "keydown"])
      area.addEventListener(sign, show, { signal: ends.signal, passive: true });
  });
  inject(DestroyRef).onDestroy(() => {
    ends.abort();
    clearTimeout(timer);
  });
}
