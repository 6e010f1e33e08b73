import type { Router, UrlTree } from "@angular/router";
import { ROOM_WINDOW_PATHS } from "./window-role.ts";

/** Opens a page in a window of its own if this one shows an event, which goes on. False if it doesn't. */
export function opensBesideEvent(router: Router, page: UrlTree) {
  if (!ROOM_WINDOW_PATHS.test(router.url)) return false;
  window.open(router.serializeUrl(page), "_blank", "noopener");
  return true;
}
