/*
 * Maps the addresses of the event pages to components that are imported when their route is
 * needed, which keeps them out of the first download. Only the dashboard has guards here; the
 * other pages also open for guests.
 */
import type { Routes } from "@angular/router";
import { MobileRedirectGuard, SignedInGuard } from "../core/navigation/guards.ts";

/**
 * Shared by two routes, with and without a room in the address, so the page can't count on
 * `roomId`.
 */
const joinEventPage = () => import("./join/join-event-page.ts").then((file) => file.JoinEventPageComponent);

export const eventRoutes: Routes = [
  {
    path: "dashboard",
    title: "Events",
    canActivate: [MobileRedirectGuard, SignedInGuard],
    loadComponent: () => import("./dashboard/dashboard.ts").then((file) => file.Dashboard),
  },
  { path: "home/:roomId", loadComponent: joinEventPage },
  { path: "joinevent", loadComponent: joinEventPage },
  {
    path: "RSVP/watchparty/:formKey/:eventNumber",
    title: "Ask to join",
    // The address is the one that `copyRsvpFormLink` builds. Changing it here breaks links that
    // hosts have already sent.
    loadComponent: () => import("./join/rsvp-page.ts").then((file) => file.RsvpPage),
  },
  {
    path: "RSVP/gaming/:formKey/:eventNumber",
    title: "Sign up for a tournament",
    loadComponent: () => import("./join/tournament-sign-up-page.ts").then((file) => file.TournamentSignUpPage),
  },
  {
    path: "skyopen",
    title: "Public events",
    loadComponent: () => import("./landing/home-past-events.ts").then((file) => file.HomePastEvents),
  },
];
