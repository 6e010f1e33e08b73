import { AppEnvironment } from "../environment.ts";

/** Base of every link that is handed to others: the platform's own address, also inside the desktop app. */
export const getAppBaseUrl = () =>
  AppEnvironment.desktopRestUrl.replace(/\/+$/, "").replace(/\/rest$/i, "") || location.origin;
