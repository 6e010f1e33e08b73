import type { RegistrationAnswers } from "../../../protocol/rest/registration-calls.ts";

const keyOf = (eventNumber: string) => `registration ${eventNumber}`;

/** For somebody who leaves the page to pay: whoever gives up there finds the form as it was. */
export const keepAnswers = (eventNumber: string, answers: RegistrationAnswers) =>
  sessionStorage.setItem(keyOf(eventNumber), JSON.stringify(answers));

export const keptAnswers = (eventNumber: string) =>
  JSON.parse(sessionStorage.getItem(keyOf(eventNumber)) ?? "{}") as RegistrationAnswers;

export const forgetAnswers = (eventNumber: string) => sessionStorage.removeItem(keyOf(eventNumber));
