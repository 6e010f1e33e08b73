import { inject } from "@angular/core";
import { type NavigationError, Router } from "@angular/router";

/** Whether the platform has another build of the page by now than the one that runs here. Who can't tell says no. */
export async function wasUpdated(own = document.querySelector("script[src^='main']")?.getAttribute("src")) {
  const entry = own ? await fetch("/index.html", { cache: "no-cache" }).catch(() => null) : null;
  return entry?.ok === true && !(await entry.text()).includes(own ?? "");
}

/**
 * The new build may lack the scripts of a page that this one opens: the browser loads that page whole. It also does so
 * where nothing has opened yet, and people would look at an empty window (`index.html`).
 */
export const loadAnew = ({ url }: NavigationError) => {
  const isBlank = !inject(Router).navigated;
  void wasUpdated().then((isOld) => {
    if (isOld) location.assign(url);
    else if (isBlank) dispatchEvent(new Event("notopened"));
  });
};
