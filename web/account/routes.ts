/*
 * Maps the account paths to their pages, each fetched by a dynamic import when the router needs
 * it. Signing in and signing up are for visitors who are signed out, the other pages for signed-in
 * users.
 */
import type { Routes } from "@angular/router";
import { SignedInGuard, SignedOutGuard } from "../core/navigation/guards.ts";

/**
 * Each import is followed by picking the class by its exported name, so renaming a page class
 * means changing it here too.
 */
export const accountRoutes: Routes = [
  {
    path: "login",
    title: "Sign in",
    canActivate: [SignedOutGuard],
    loadComponent: () => import("./signin/login-page.ts").then((file) => file.LoginPage),
  },
  {
    path: "signup",
    title: "Create account",
    canActivate: [SignedOutGuard],
    loadComponent: () => import("./signin/signup-page.ts").then((file) => file.SignupPage),
  },
  {
    path: "delete-account",
    title: "Delete account",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./signin/delete-account-page.ts").then((file) => file.DeleteAccountPage),
  },
  {
    path: "outbox",
    title: "Emails",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./outbox/outbox-page.ts").then((file) => file.OutboxPage),
  },
  {
    path: "settings/payments",
    title: "Payments",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./payment-settings-page.ts").then((file) => file.PaymentSettingsPageComponent),
  },
];
