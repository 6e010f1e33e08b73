import type { Routes } from "@angular/router";
import { RoomWindowGuard } from "../core/navigation/guards.ts";

const roomPage = () => import("./page/room-page.ts").then((file) => file.RoomPageComponent);

export const roomRoutes: Routes = [
  { path: "room/:roomId", title: "Vimo", canActivate: [RoomWindowGuard], loadComponent: roomPage },
  {
    path: "viewWatchParty/:roomId",
    title: "Vimo",
    canActivate: [RoomWindowGuard],
    data: { isViewOnlyMode: true },
    loadComponent: roomPage,
  },
];
