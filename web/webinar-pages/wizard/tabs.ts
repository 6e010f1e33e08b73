/*
 * Describes the wizard's tabs as data. Where a tab's name or visibility depends on the webinar, it
 * is a function of the draft, so it follows the draft's current values. Each load function imports
 * its component only when called, which keeps that code out of the first download.
 */
import type { WizardTab } from "./wizard-tab.ts";

/** The tabs of the wizard from top to bottom. A new one is a line here and a component in its own folder. */
export const tabs: WizardTab[] = [
  { id: "details", name: "Details", icon: "edit_note", load: null },
  {
    id: "registration",
    name: "Registration Page",
    icon: "web",
    isShown: ({ enableRegistrationForm }) => enableRegistrationForm,
    load: () => import("../page-builder/registration-page-tab.ts").then((file) => file.RegistrationPageTab),
  },
  {
    id: "feedback",
    name: "Feedback",
    icon: "rate_review",
    load: () => import("../feedback/feedback-builder.ts").then((file) => file.FeedbackBuilder),
  },
  {
    id: "email",
    name: "Emails",
    icon: "mail",
    load: () => import("../emails/email-tab.ts").then((file) => file.EmailTab),
  },
  {
    id: "registrations",
    name: ({ enableRegistrationForm }) => (enableRegistrationForm ? "Registrations" : "Attendees"),
    icon: "group",
    // The eventId is null until the webinar is stored, and again in a copy, so there is nobody to
    // list yet.
    isShown: ({ eventId }) => eventId !== null,
    load: () => import("../registrations/registrations.ts").then((file) => file.Registrations),
  },
  {
    id: "feedback-responses",
    name: "Feedback responses",
    icon: "monitoring",
    isShown: ({ eventId }) => eventId !== null,
    load: () => import("../feedback/feedback-responses.ts").then((file) => file.FeedbackResponses),
  },
];
