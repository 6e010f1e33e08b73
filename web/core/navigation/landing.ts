import { desktopBridge } from "../bridge.ts";
import { AppEnvironment } from "../environment.ts";

/** Lets code without a router move within the page: the root component registers one. */
interface InAppNavigator {
  isSignedIn(): boolean;
  navigate(path: string): void;
}
let inApp: InAppNavigator | null = null;
export const registerNavigator = (navigator: InAppNavigator) => {
  inApp = navigator;
};

/** Where someone without another aim belongs. */
export function getDefaultLandingPath() {
  const isSignedIn = inApp ? inApp.isSignedIn() : !!localStorage.getItem("jwt");
  return isSignedIn ? "/dashboard" : "/login";
}

/** Leaves for the start: of the public web site when there is one, else of this page. The desktop app has no other. */
export function goToLanding(path = "") {
  const site = AppEnvironment.production ? location.origin : AppEnvironment.landingUrl;
  const isHere = !!desktopBridge() || site === location.origin;
  const aim = desktopBridge() || !path ? getDefaultLandingPath() : path;
  if (isHere && inApp) inApp.navigate(aim);
  else location.href = isHere ? location.origin + aim : site + path;
}

/** The platform's own address, also inside the desktop app. */
const platformAddress = () =>
  AppEnvironment.desktopRestUrl.replace(/\/+$/, "").replace(/\/rest$/i, "") || location.origin;

/** It leads nobody on another machine here. */
const isForThisMachine = (address: string) => /^https?:\/\/(localhost|127\.[\d.]+|\[::1\])(:|$)/.test(address);

let publicUrl: string | null = null;

/** Base of every link that is handed to others. */
export const getAppBaseUrl = () => publicUrl ?? platformAddress();

/** Links that are handed to others lead nobody else in. */
export const opensHereOnly = () => isForThisMachine(getAppBaseUrl());

/** Opens the answers to questions beside this page, which goes on. */
export function openAnswers() {
  window.open(`${getAppBaseUrl()}/faq`, "_blank", "noopener");
}

/** Before the first page: `ask` gets from the platform where others reach it. */
export async function learnPublicUrl(ask: () => Promise<{ publicUrl: string | null }>) {
  if (!isForThisMachine(platformAddress())) return;
  publicUrl = await ask().then(
    (settings) => settings.publicUrl,
    () => null,
  );
}
