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
];
