import type { Routes } from "@angular/router";
import { DefaultRouteGuard } from "./core/navigation/guards.ts";
import { accountRoutes } from "./account/routes.ts";
import { eventRoutes } from "./events/routes.ts";
import { pollRoutes } from "./polls/routes.ts";
import { publicRoutes } from "./public/routes.ts";
import { roomRoutes } from "./room/routes.ts";
import { studioRoutes } from "./studio/routes.ts";
import { watchPartyRoutes } from "./watchparty/routes.ts";
import { webinarPageRoutes } from "./webinar-pages/routes.ts";

/** Every page, by the feature that owns it. */
export const routes: Routes = [
  ...accountRoutes,
  ...eventRoutes,
  ...roomRoutes,
  ...pollRoutes,
  ...studioRoutes,
  ...publicRoutes,
  ...watchPartyRoutes,
  ...webinarPageRoutes,
  {
    path: "**", // the empty path too
    title: "Vimo",
    canActivate: [DefaultRouteGuard],
    loadComponent: () => import("./core/pages/unknown-address.ts").then((file) => file.UnknownAddress),
  },
];
