import { DestroyRef, inject } from "@angular/core";
import { desktopBridge } from "../bridge.ts";

/**
 * For what would be lost with the page: while `isWanted` a browser asks, in words of its own, before it closes the page or
 * loads it anew. The desktop app would ask nothing, and stay open. Stands in a constructor, and ends with what that makes.
 */
export function askBeforeReload(isWanted: () => boolean) {
  if (desktopBridge()) return;
  const ask = (event: Event) => {
    if (isWanted()) event.preventDefault();
  };
  addEventListener("beforeunload", ask);
  inject(DestroyRef).onDestroy(() => removeEventListener("beforeunload", ask));
}
