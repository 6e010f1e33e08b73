import type { GifService } from "./gif-service.ts";

/** The page's content security policy: nothing from outside but the platform that it talks to, and a GIF service. */
export function pagePolicy(platform?: string, gifs?: GifService | null) {
  const sources = platform ? ` ${platform} ${platform.replace(/^http/, "ws")}` : "";
  const search = gifs ? ` ${new URL(gifs.address).origin}` : "";
  const pictures = gifs ? ` ${gifs.pictures}` : "";
  return [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    `connect-src 'self' blob: data:${sources}${search}${pictures}`,
    `img-src 'self' blob: data:${sources}${pictures}`,
    `media-src 'self' blob: data:${sources}`,
    "font-src 'self' data:",
    "worker-src 'self' blob:",
    "frame-ancestors 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "object-src 'none'",
  ].join("; ");
}

/** Where the desktop app's own page lives: the one other origin that the platform answers. */
export const desktopOrigin = "http://vimo.localhost";
