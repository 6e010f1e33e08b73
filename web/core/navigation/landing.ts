import { desktopBridge } from "../bridge.ts";
import { AppEnvironment } from "../environment.ts";

/** Moves within the page for code without a router. The root component registers one. */
interface InAppNavigator {
  isSignedIn(): boolean;
  navigate(path: string): void;
}
let inApp: InAppNavigator | null = null;
export const registerNavigator = (navigator: InAppNavigator) => {
  inApp = navigator;
};

/** The page for somebody without another aim. */
export function getDefaultLandingPath() {
  const isSignedIn = inApp ? inApp.isSignedIn() : !!localStorage.getItem("jwt");
  return isSignedIn ? "/dashboard" : "/login";
}

/** Leaves for the start of the public web site or, without one, of this page. The desktop app has only this page. */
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

/** Whether an address only works on this machine. */
const isForThisMachine = (address: string) => /^https?:\/\/(localhost|127\.[\d.]+|\[::1\])(:|$)/.test(address);

let publicUrl: string | null = null;

/** The beginning of every link for others. */
export const getAppBaseUrl = () => publicUrl ?? platformAddress();

/** Whether links for others only work on this machine. */
export const opensHereOnly = () => isForThisMachine(getAppBaseUrl());

/** Opens the answers to common questions beside this page, which goes on. */
export function openAnswers() {
  window.open(`${getAppBaseUrl()}/faq`, "_blank", "noopener");
}

/** Asks the platform for the address at which others reach it, before the first page shows. */
export async function learnPublicUrl(ask: () => Promise<{ publicUrl: string | null }>) {
  if (!isForThisMachine(platformAddress())) return;
  publicUrl = await ask().then(
    (settings) => settings.publicUrl,
    () => null,
  );
}
