import type { Routes } from "@angular/router";

const strip = () => import("./standalone/poll-strip-page.ts").then((file) => file.StandalonePollResultsComponent);
const pages: Routes = [
  {
    path: "pollforvoting",
    title: "Poll",
    loadComponent: () => import("./standalone/poll-vote-page.ts").then((file) => file.StandalonePollVoteComponent),
  },
  { path: "pollforplayout", title: "Poll", data: { place: "Playout" }, loadComponent: strip },
  { path: "pollforwebsite", title: "Poll", data: { place: "Website" }, loadComponent: strip },
];

/** The pages of a poll outside its room: to vote by link, to show it over a stream, and inside another web site. */
export const pollRoutes: Routes = pages.flatMap((page) => [page, { ...page, path: `${page.path ?? ""}/:roomId` }]);
