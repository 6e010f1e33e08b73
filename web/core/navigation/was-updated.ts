import { inject } from "@angular/core";
import { type NavigationError, Router } from "@angular/router";

/** Whether the platform has a newer build of the page than this one. False if nobody can tell. */
export async function wasUpdated(own = document.querySelector("script[src^='main']")?.getAttribute("src")) {
  const entry = own ? await fetch("/index.html", { cache: "no-cache" }).catch(() => null) : null;
  return entry?.ok === true && !(await entry.text()).includes(own ?? "");
}

/**
 * Loads a page as a whole whose scripts didn't come, as the platform may have a new build. The same happens in
 * `index.html` before anything has opened, or people would look at an empty window.
 */
export const loadAnew = ({ url }: NavigationError) => {
  const isBlank = !inject(Router).navigated;
  void wasUpdated().then((isOld) => {
    if (isOld) location.assign(url);
    else if (isBlank) dispatchEvent(new Event("notopened"));
  });
};
