import type { RegistrationPageData } from "../../../protocol/rest/event-design-calls.ts";
import type { RegistrationAnswers } from "../../../protocol/rest/registration-calls.ts";

type VisitedEvent = Pick<RegistrationPageData, "startTime" | "clientInfo" | "ticketPrice" | "currency">;

/** What the blocks of a page know of their surroundings. In builder and preview nobody can register. */
export class PageVisit {
  event: VisitedEvent = {};
  isLive = false;
  /** Whether a registration is on its way. */
  submitting = false;
  /** What was typed so far, for the form that is made anew when a phone is turned. */
  answers: RegistrationAnswers = {};
  /** The visitor's name and address by the names browsers use in forms, to be filled in. */
  person: Partial<Record<string, string>> = {};
  /** Called with the answers before the page goes. */
  keep: (answers: RegistrationAnswers) => unknown = () => {};
  submit: (answers: RegistrationAnswers) => unknown = () => {};
  /** Called if the visitor has registered before. */
  comeBack: () => unknown = () => {};
}
