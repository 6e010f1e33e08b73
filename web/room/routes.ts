/*
 * Leads two addresses to the same room page behind the same guards; the second only adds
 * `isViewOnlyMode` to the route's data.
 */
import type { Routes } from "@angular/router";
import { RoomWindowGuard } from "../core/navigation/guards.ts";
import { InvitationGuard } from "../core/navigation/invitation.ts";

/**
 * Loaded on demand, so the page's code isn't part of the first download.
 */
const roomVisit = () => import("./page/room-visit.ts").then((file) => file.RoomVisit);

export const roomRoutes: Routes = [
  {
    path: "room/:roomId",
    title: "Vimo",
    canActivate: [InvitationGuard, RoomWindowGuard],
    loadComponent: roomVisit,
  },
  {
    path: "viewWatchParty/:roomId",
    title: "Vimo",
    canActivate: [InvitationGuard, RoomWindowGuard],
    data: { isViewOnlyMode: true },
    loadComponent: roomVisit,
  },
];
