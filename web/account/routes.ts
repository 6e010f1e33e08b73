import type { Routes } from "@angular/router";
import { SignedInGuard } from "../core/navigation/guards.ts";

export const accountRoutes: Routes = [
  {
    path: "settings/payments",
    title: "Payments",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./payment-settings-page.ts").then((file) => file.PaymentSettingsPageComponent),
  },
];
