/*
 * Maps two watch party addresses to pages whose code is loaded only when somebody goes there; the
 * highlight page must also get past the guard for signed-in users.
 */
import type { Routes } from "@angular/router";
import { SignedInGuard } from "../core/navigation/guards.ts";

export const watchPartyRoutes: Routes = [
  {
    path: "playWatchPartyVideo",
    title: "Watch party",
    loadComponent: () => import("./pages/recording-page.ts").then((file) => file.WatchPartyVideoPageComponent),
  },
  {
    path: "highlights/:name/:key",
    title: "Watch party",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./pages/highlight-link-page.ts").then((file) => file.WatchPartyHighlightPageComponent),
  },
];
