import type { Routes } from "@angular/router";

const roomPage = () => import("./page/room-page.ts").then((file) => file.RoomPageComponent);

export const roomRoutes: Routes = [
  { path: "room/:roomId", title: "Vimo", loadComponent: roomPage },
  { path: "viewWatchParty/:roomId", title: "Vimo", data: { isViewOnlyMode: true }, loadComponent: roomPage },
];
