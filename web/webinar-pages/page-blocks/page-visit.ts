import type { RegistrationPageData } from "../../../protocol/rest/event-design-calls.ts";
import type { RegistrationAnswers } from "../../../protocol/rest/registration-calls.ts";

type VisitedEvent = Pick<RegistrationPageData, "startTime" | "clientInfo" | "ticketPrice" | "currency">;

/** What the blocks of a page know of their surroundings. In builder and preview nobody can register. */
export class PageVisit {
  event: VisitedEvent = {};
  isLive = false;
  /** A registration is on its way. */
  submitting = false;
  /** Typed so far: a phone that is turned shows the form anew. */
  answers: RegistrationAnswers = {};
  /** Who visits, as browsers call such fields: they needn't type it. */
  person: Partial<Record<string, string>> = {};
  /** Before the page goes. */
  keep: (answers: RegistrationAnswers) => unknown = () => {};
  submit: (answers: RegistrationAnswers) => unknown = () => {};
  /** The visitor has registered before. */
  comeBack: () => unknown = () => {};
}
