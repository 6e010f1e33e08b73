/*
 * Leads an address of exactly one segment beginning with `live-` to the live stream page, which
 * gets the whole segment, prefix included, as `stream`.
 */
import type { Routes, UrlMatcher } from "@angular/router";

const ownStreams: UrlMatcher = ([stream, ...rest]) =>
  stream?.path.startsWith("live-") && !rest.length ? { consumed: [stream], posParams: { stream } } : null;

export const studioRoutes: Routes = [
  {
    matcher: ownStreams,
    title: "Live stream",
    loadComponent: () => import("./watch/live-stream-page.ts").then((file) => file.LiveStreamPage),
  },
];
