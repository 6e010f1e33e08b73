import type { Routes } from "@angular/router";
import { SignedInGuard } from "../core/navigation/guards.ts";

const wizard = {
  title: "Webinar",
  canActivate: [SignedInGuard],
  loadComponent: () => import("./wizard/paid-webinar-create.ts").then((file) => file.PaidWebinarCreateComponent),
};

export const webinarPageRoutes: Routes = [
  { path: "paid-webinar-create", ...wizard },
  { path: "paid-webinar/manage/:id", ...wizard },
];
