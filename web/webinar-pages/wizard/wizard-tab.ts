import type { Type } from "@angular/core";
import type { WebinarDraft } from "./webinar-draft.ts";

/** In the order in which a new webinar goes through the first four. */
export const tabIds = ["details", "registration", "feedback", "email", "registrations", "feedback-responses"] as const;
export type TabId = (typeof tabIds)[number];

export interface WizardTab {
  id: TabId;
  name: string | ((webinar: WebinarDraft) => string);
  icon: string;
  /** Whether the tab is in the list. Always, if left out. */
  isShown?: (webinar: WebinarDraft) => boolean;
  /** Null for the details, which are there from the start. */
  load: (() => Promise<Type<unknown>>) | null;
}
