import { DestroyRef, inject } from "@angular/core";

/** Ends with the component that is being made. */
export function untilDestroyed() {
  const ending = new AbortController();
  inject(DestroyRef).onDestroy(() => ending.abort());
  return ending.signal;
}
