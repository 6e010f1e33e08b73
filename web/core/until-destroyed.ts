import { DestroyRef, inject } from "@angular/core";

/** A signal that aborts when the current component is destroyed. */
export function untilDestroyed() {
  const ending = new AbortController();
  inject(DestroyRef).onDestroy(() => ending.abort());
  return ending.signal;
}
