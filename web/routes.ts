import type { Routes } from "@angular/router";
import { eventRoutes } from "./events/routes.ts";
import { roomRoutes } from "./room/routes.ts";
import { signinRoutes } from "./signin/routes.ts";

/** Every page, by the feature that owns it. */
export const routes: Routes = [
  ...signinRoutes,
  ...eventRoutes,
  ...roomRoutes,
  { path: "**", redirectTo: "/dashboard" },
];
