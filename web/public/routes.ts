/*
 * Maps the addresses of the public pages to their components. Each page is imported on demand, so
 * its code is not part of what loads with this table. Where a title is given, the router writes it
 * to the document, and PublicPage reads it from there.
 */
import type { Routes } from "@angular/router";
import { PhoneAppGuard } from "./phone-app-guard.ts";

export const publicRoutes: Routes = [
  {
    path: "faq",
    title: "Questions and answers",
    loadComponent: () => import("./faq-page.ts").then((file) => file.FaqPage),
  },
  {
    path: "privacypolicy",
    title: "Privacy policy",
    loadComponent: () => import("./privacy-page.ts").then((file) => file.PrivacyPage),
  },
  {
    path: "downloadMobileApp",
    canActivate: [PhoneAppGuard],
    // PhoneAppGuard decides whether this page opens. The route has no title, so the router leaves
    // the document's title as it was.
    loadComponent: () => import("./app-download-page.ts").then((file) => file.AppDownloadPageComponent),
  },
  {
    path: "pdf/:content",
    title: "Guide",
    // The parameter takes exactly one segment: pdf/guide matches with content "guide", while pdf
    // alone and pdf/a/b don't match this route.
    loadComponent: () => import("./pdf/pdf-view-page.ts").then((file) => file.PdfViewPageComponent),
  },
];
