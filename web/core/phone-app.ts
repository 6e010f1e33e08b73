import { AppEnvironment } from "./environment.ts";

const { userAgent } = navigator;
const isAndroid = /Android/i.test(userAgent);
/** The system of this phone or tablet. An iPad says that it is a Mac. */
export const phoneSystem = isAndroid ? "Android" : /iPhone|iPad|iPod|Macintosh/.test(userAgent) ? "iOS" : "other";

/** The phone app, for people who open the page in a phone's browser. */
export const phoneApp = {
  /** Whether there is an app for this device. */
  isOffered: !!(isAndroid ? AppEnvironment.androidStoreUrl : AppEnvironment.iosStoreUrl),

  /** Opens the Android app at a path of the page, or its store page when it isn't installed. */
  openAndroid(path: string) {
    const fallback = encodeURIComponent(AppEnvironment.androidStoreUrl);
    const { androidPackage } = AppEnvironment;
    location.href = `intent://${location.host}${path}#Intent;scheme=https;package=${androidPackage};S.browser_fallback_url=${fallback};end`;
  },

  openIosStore() {
    location.href = AppEnvironment.iosStoreUrl;
  },
};
