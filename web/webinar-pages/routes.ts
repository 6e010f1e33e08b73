/*
 * Maps the addresses of the webinar pages to components, each imported when its route is first
 * opened. The wizard's routes ask for a signed-in user, while the others have no guard here.
 */
import type { Routes } from "@angular/router";
import { SignedInGuard } from "../core/navigation/guards.ts";

/**
 * Shared by two paths. The one with `:id` opens an existing webinar, and the one without it starts
 * a new one.
 */
const wizard = {
  title: "Webinar",
  canActivate: [SignedInGuard],
  loadComponent: () => import("./wizard/paid-webinar-create.ts").then((file) => file.PaidWebinarCreateComponent),
};

/**
 * Both registration paths lead to the same component with the same `roomId` parameter, so either
 * form of link works.
 */
const registration = {
  title: "Registration",
  loadComponent: () => import("./public-page/join-paid-event-page.ts").then((file) => file.JoinPaidEventPage),
};

export const webinarPageRoutes: Routes = [
  { path: "join-paid-event/:roomId", ...registration },
  { path: "paid-webinar/register/:roomId", ...registration },
  {
    path: "thanks",
    title: "Thank you",
    loadComponent: () => import("./feedback/thanks-page.ts").then((file) => file.ThanksPageComponent),
  },
  {
    path: "reminders/:accessCode",
    title: "Reminders",
    loadComponent: () => import("./emails/reminders-page.ts").then((file) => file.RemindersPage),
  },
  {
    path: "registration-success",
    title: "Your ticket",
    loadComponent: () =>
      import("./public-page/registration-success-page.ts").then((file) => file.RegistrationSuccessPageComponent),
  },
  {
    path: "payment-cancelled",
    title: "Payment cancelled",
    loadComponent: () => import("./public-page/payment-cancel-page.ts").then((file) => file.PaymentCancelPage),
  },
  { path: "paid-webinar-create", ...wizard },
  { path: "paid-webinar/manage/:id", ...wizard },
];
