import { toolbarPages } from "../app/programs.ts";

/** Features that Playwright switches off. Chromium forgets its list for ours. */
const disabledByPlaywright = [
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "DestroyProfileOnBrowserClose",
  "HttpsUpgrades",
  "HttpsFirstBalancedModeAutoEnable",
  "LensOverlay",
  "MediaRouter",
  "PaintHolding",
  "SuppressFullscreenFromUnfocusedView",
  "ThirdPartyStoragePartitioning",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "OptimizationHints",
  "NetworkTimeServiceQuerying",
  "AimEnabled",
  "PreconnectToSearch",
];

const camera = (rate: number) => `--use-fake-device-for-media-stream=device-count=3,fps=${String(rate)}`;
/** A camera as people have it, for measurements. It goes after the other flags, as the last one counts. */
export const smoothCamera = camera(30);

/**
 * Fake devices: the camera's picture moves, the microphone beeps. The second camera sees depth, which calls don't send.
 * Five pictures a second, as all pages of a scenario encode theirs on one machine.
 */
export const chromiumFlags = [
  "--disable-quic",
  "--no-first-run",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
  camera(5),
  "--use-fake-ui-for-media-stream",
  "--allow-loopback-in-peer-connection",
  "--autoplay-policy=no-user-gesture-required",
  `--disable-features=${[...disabledByPlaywright, ...toolbarPages].join(",")}`,
];
