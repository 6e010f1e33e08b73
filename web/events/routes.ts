import type { Routes } from "@angular/router";

export const eventRoutes: Routes = [
  {
    path: "dashboard",
    title: "Events",
    loadComponent: () => import("./dashboard/dashboard.ts").then((file) => file.Dashboard),
  },
];
