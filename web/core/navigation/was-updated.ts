import { inject } from "@angular/core";
import { type NavigationError, Router } from "@angular/router";
import { lostScriptOf } from "../rest/remote.ts";

/** The platform's page as it is now, or null if there is none. */
async function latestPage() {
  const entry = await fetch("/index.html", { cache: "no-cache" }).catch(() => null);
  return entry?.ok ? entry.text() : null;
}

function isNewer(latest: string | null, own = document.querySelector("script[src^='main']")?.getAttribute("src")) {
  return latest !== null && !!own && !latest.includes(own);
}

/** Whether the platform has a newer build of the page than this one. False if nobody can tell. */
export const wasUpdated = async (own?: string) => isNewer(await latestPage(), own);

/**
 * Loads a page as a whole whose scripts didn't come: the platform may have a new build, and Firefox remembers a script
 * that broke off. The same happens in `index.html` before anything has opened, or people would look at an empty window.
 */
export const loadAnew = ({ url, error }: NavigationError) => {
  const isBlank = !inject(Router).navigated;
  void latestPage().then((latest) => {
    const hasBrokenOff = !isBlank && latest !== null && lostScriptOf(error) !== undefined;
    if (hasBrokenOff || isNewer(latest)) location.assign(url);
    else if (isBlank) dispatchEvent(new Event("notopened"));
  });
};
