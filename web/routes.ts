import type { Routes } from "@angular/router";
import { DefaultRouteGuard } from "./core/navigation/guards.ts";
import { leavePage } from "./core/navigation/way-back.ts";
import { accountRoutes } from "./account/routes.ts";
import { eventRoutes } from "./events/routes.ts";
import { pollRoutes } from "./polls/routes.ts";
import { publicRoutes } from "./public/routes.ts";
import { roomRoutes } from "./room/routes.ts";
import { studioRoutes } from "./studio/routes.ts";
import { watchPartyRoutes } from "./watchparty/routes.ts";
import { webinarPageRoutes } from "./webinar-pages/routes.ts";

/** Pages, by the feature that owns them. */
const pages: Routes = [
  ...accountRoutes,
  ...eventRoutes,
  ...roomRoutes,
  ...pollRoutes,
  ...studioRoutes,
  ...publicRoutes,
  ...watchPartyRoutes,
  ...webinarPageRoutes,
  {
    path: "**", // also for the empty path
    title: "Vimo",
    canActivate: [DefaultRouteGuard],
    loadComponent: () => import("./core/pages/unknown-address.ts").then((file) => file.UnknownAddress),
  },
];

/** All pages. One that asks before it is left has `mayLeave`. */
export const routes: Routes = pages.map((page) => ({ ...page, canDeactivate: [leavePage] }));
