export const steps = ["Details", "Tickets", "Participants", "Review"] as const;
export type Step = (typeof steps)[number];
export type Direction = "continue" | "back";

/** The step before or after this one. */
export const stepBeside = (step: Step, direction: Direction): Step | undefined =>
  steps[steps.indexOf(step) + (direction === "continue" ? 1 : -1)];
