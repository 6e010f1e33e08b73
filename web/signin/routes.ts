/*
 * Maps addresses to the pages for accounts, requests to join and mail. Each page is imported only
 * when its route is opened, so its code stays out of the first load. Guards run before that
 * import.
 */
import type { Routes } from "@angular/router";
import { SignedInGuard, SignedOutGuard } from "../core/navigation/guards.ts";

export const signinRoutes: Routes = [
  {
    path: "login",
    title: "Sign in",
    canActivate: [SignedOutGuard],
    loadComponent: () => import("./login-page.ts").then((file) => file.LoginPage),
  },
  {
    path: "signup",
    title: "Create account",
    canActivate: [SignedOutGuard],
    loadComponent: () => import("./signup-page.ts").then((file) => file.SignupPage),
  },
  {
    path: "delete-account",
    title: "Delete account",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./delete-account-page.ts").then((file) => file.DeleteAccountPage),
  },
  {
    path: "RSVP/watchparty/:formKey/:eventNumber",
    title: "Ask to join",
    // Has no guard, so it opens with or without an account. `eventNumber` in the path must keep
    // its name, as the page has a required input called the same.
    loadComponent: () => import("./rsvp-page.ts").then((file) => file.RsvpPage),
  },
  {
    path: "RSVP/gaming/:formKey/:eventNumber",
    title: "Sign up for a tournament",
    loadComponent: () => import("./tournament-sign-up-page.ts").then((file) => file.TournamentSignUpPage),
  },
  {
    path: "outbox",
    title: "Mail",
    canActivate: [SignedInGuard],
    loadComponent: () => import("./outbox-page.ts").then((file) => file.OutboxPage),
  },
];
