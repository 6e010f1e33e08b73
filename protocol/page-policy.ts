import type { PageSettings } from "./page-settings.ts";

type Policy = Record<string, string>;

/** The page that shows what hosts paste. */
const hostFrame = "/assets/webinar/host-frame.html";

/** The one script that stands in `web/index.html` itself: it has to be there when no other one comes. */
const entryScript = "sha256-bhDnRk/7A0Lx61lGa/YovxuELwAfz84gO2TjbNWWhls=";

/**
 * Pages whose policy differs, by their path; ":id" stands for whatever ends it. A page that other sites may frame must
 * lead to no other page of ours, or they could make people click there without knowing.
 */
export const ownPolicies: Partial<Record<string, Policy>> = {
  /** Fetches films, wherever they are. */
  "/assets/watchparty/stream-loader.js": { "connect-src": "https: http:" },
  /** Markup, players and pictures that hosts paste into their pages: shown from wherever they are, but never run. */
  [hostFrame]: {
    "script-src": "'none'",
    "connect-src": "'none'",
    "img-src": "* blob: data:",
    "media-src": "* blob: data:",
    "frame-src": "https:",
    "form-action": "'none'",
    "frame-ancestors": "'self'",
  },
  /** The score over a studio's picture: the studio frames it to draw it. */
  "/assets/stumpline/index.html": { "frame-ancestors": "'self'" },
  "/pollforwebsite": { "frame-ancestors": "*" },
  "/pollforwebsite/:id": { "frame-ancestors": "*" },
};

/**
 * The content security policy of a page. It allows nothing from outside but its platform and the services that are set
 * up.
 */
export function policyFor(path: string, { gifService, liveStreams, gameStreams }: PageSettings, platform?: string) {
  const sources = platform ? ` ${platform} ${platform.replace(/^http/, "ws")}` : "";
  const search = gifService ? ` ${new URL(gifService.address).origin}` : "";
  const pictures = gifService ? ` ${new URL(gifService.pictures).origin}` : "";
  const streams = [liveStreams.whipUrl, gameStreams].map((url) => (url ? ` ${new URL(url).origin}` : "")).join("");
  const policy: Policy = {
    "default-src": "'self'",
    "script-src": `'self' 'wasm-unsafe-eval' '${entryScript}'`,
    "style-src": "'self' 'unsafe-inline'",
    "connect-src": `'self' blob: data:${sources}${search}${pictures}${streams}`,
    "img-src": `'self' blob: data:${sources}${pictures}`,
    "media-src": `'self' blob: data:${sources}`,
    "font-src": "'self' data:",
    "worker-src": "'self' blob:",
    "frame-src": "'self' https://www.youtube.com https://www.youtube-nocookie.com",
    "frame-ancestors": "'none'",
    "base-uri": "'self'",
    "form-action": "'self'",
    "object-src": "'none'",
    ...(ownPolicies[path] ?? ownPolicies[path.replace(/\/[^/]+$/, "/:id")]),
  };
  return Object.entries(policy)
    .map((directive) => directive.join(" "))
    .join("; ");
}

/** Devices and sensors that tell something of a visitor, or of their computer. */
const devices =
  "camera microphone display-capture clipboard-read geolocation local-fonts idle-detection midi usb serial hid";

/** The permissions policy of a page: only our own pages may use these, and no frame, whatever somebody once allowed. */
export const permissionsFor = (path: string) =>
  devices
    .split(" ")
    .map((device) => `${device}=(${path === hostFrame ? "" : "self"})`)
    .join(", ");

/** What `Server-Timing`, which a page can read, says of a visit to which another site has led. */
export const fromElsewhere = "elsewhere";

/** The origin of the desktop app's own page, the only other one that the platform answers. */
export const desktopOrigin = "http://vimo.localhost";
