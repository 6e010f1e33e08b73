import { isOn } from "../enumerations.ts";
import type { EventRecord } from "../event-record.ts";
import { readableName } from "../person-name.ts";
import type { RegistrationAnswers } from "../rest/registration-calls.ts";
import type { RegistrationFormField } from "./registration-page.ts";

const longestText = 1000;

/** The name for what a field asks, by its label in small letters. "Work email" asks for the address. */
export const fieldKeyOf = ({ label, type }: Pick<RegistrationFormField, "label" | "type">) => {
  const key = label.toLowerCase().replace(/[^a-z0-9]/g, "_");
  return type === "email" || (type === "text" && key.includes("email")) ? "email" : key;
};

const ownKeys = ["name", "phone"];

/** Names for questions. Of two called "Role", the second is "Role (2)". */
export function distinctNames(labels: readonly string[]) {
  const taken = new Set<string>();
  const counts = new Map<string, number>();
  return labels.map((label) => {
    let name = label;
    let count = counts.get(label) ?? 1;
    while (taken.has(name)) name = `${label} (${String(++count)})`;
    counts.set(label, count);
    taken.add(name);
    return name;
  });
}

/** The field for the address by which somebody registers. Others ask for further ones, such as that for an invoice. */
function addressFieldOf(fields: readonly RegistrationFormField[]) {
  const forAddresses = fields.filter((field) => fieldKeyOf(field) === "email");
  return forAddresses.find(({ isSystem }) => isSystem) ?? forAddresses[0];
}

/** The names under which a form's answers travel, in its order: its labels, so that hosts recognise them. */
export function answerNamesOf(fields: readonly RegistrationFormField[]) {
  const address = addressFieldOf(fields);
  const labels = fields.flatMap((field) => {
    const key = fieldKeyOf(field);
    return field === address ? [] : ownKeys.includes(key) ? key : field.label.trim() || "Question";
  });
  const [email = "", ...names] = distinctNames(["email", ...labels]);
  return address ? names.toSpliced(fields.indexOf(address), 0, email) : names;
}

/** What is wrong with somebody's answers, in words for them; null when they fit the form. */
export function answersProblem(fields: readonly RegistrationFormField[], answers: RegistrationAnswers) {
  const names = answerNamesOf(fields);
  if (Object.keys(answers).some((name) => name !== "email" && !names.includes(name)))
    return "The form has changed meanwhile. Look through it and send it again";
  for (const [index, field] of fields.entries()) {
    const name = names[index] ?? "";
    const answer = answers[name];
    const isEmpty =
      answer === undefined || answer === null || answer === "" || (Array.isArray(answer) && !answer.length);
    if (isEmpty && field.required) return `Please answer "${field.label}"`;
    if (!isEmpty && !fits(field, answer)) return `The answer to "${field.label}" doesn't fit. Please check it`;
  }
  return null;
}

function fits({ type, options = [] }: RegistrationFormField, answer: NonNullable<RegistrationAnswers[string]>) {
  switch (type) {
    case "checkbox": {
      const strange = new Set([answer].flat());
      for (const option of options) strange.delete(option); // there may be thousands
      return Array.isArray(answer) && !strange.size;
    }
    case "select":
    case "radio":
      return typeof answer === "string" && options.includes(answer);
    case "date":
      return typeof answer === "string" && /^\d{4}-\d{2}-\d{2}$/.test(answer);
    case "number": // a text, as people write all kinds of signs between the digits
      return typeof answer === "number" || /^[-+\d\s()./]{1,50}$/.test(String(answer));
    default:
      return typeof answer === "string" && answer.length <= longestText;
  }
}

/** How labels ask for somebody's name. */
export const nameQuestion = /^(name|(full|your|complete) name)$/i;

const partOfName = /^(first|last|family) name$/i;
const isFamilyName = ({ label }: RegistrationFormField) => Number(/^(last|family)/i.test(label.trim()));

/**
 * The fields with people's names. Where the host hasn't chosen them, the labels tell, or else the first field counts.
 */
export function nameFieldsOf(fields: readonly RegistrationFormField[]) {
  const texts = fields.filter(
    (field) => field.isName !== false && /^text/.test(field.type) && fieldKeyOf(field) !== "email",
  );
  const called = (words: RegExp) => texts.filter(({ label }) => words.test(label.trim()));
  const ways = [
    texts.filter(({ isName }) => isName),
    called(nameQuestion).slice(0, 1),
    called(partOfName).toSorted((one, other) => isFamilyName(one) - isFamilyName(other)),
    called(/name/i).slice(0, 1),
    texts.filter(({ type }) => type === "text").slice(0, 1),
  ];
  return ways.find((found) => found.length) ?? [];
}

/** The name of whoever registers, as far as their answers tell it. */
export function personNameIn(answers: RegistrationAnswers, fields: readonly RegistrationFormField[]) {
  const names = answerNamesOf(fields);
  return nameFieldsOf(fields)
    .map((field) => readableName(String(answers[names[fields.indexOf(field)] ?? ""] ?? "")))
    .filter(Boolean)
    .join(" ")
    .slice(0, 200);
}

/** The number of seats; null when there is no limit. */
export function seatsOf({ ticketQuantity }: Pick<EventRecord, "ticketQuantity">) {
  const seats = Number(ticketQuantity);
  return seats > 0 ? seats : null;
}

/** Why nobody can register now. */
export interface ClosedRegistration {
  code: "NOT_AVAILABLE" | "NOT_OPEN" | "CLOSED" | "SOLD_OUT" | "STARTED";
  message: string;
  /** The time in the message, which pages write in their own way. */
  time?: string;
}

/** Why nobody can register now; null while people can. */
export function closedBecause(event: Partial<EventRecord>, taken: number, now: number): ClosedRegistration | null {
  const { ticketAvailability, registrationOpenTime: opens, registrationCloseTime: closes, startTime } = event;
  const seats = seatsOf(event);
  if (event.enableRegistrationForm != null && !isOn(event.enableRegistrationForm))
    return { code: "NOT_AVAILABLE", message: "Registration is not available for this event." };
  if (ticketAvailability === "sold_out") return { code: "SOLD_OUT", message: "Tickets are sold out for this event." };
  if (ticketAvailability === "closed" || ticketAvailability === "cancelled")
    return { code: "CLOSED", message: "Registration is closed." };
  if (seats !== null && taken >= seats) return { code: "SOLD_OUT", message: "Sorry, all tickets have been sold." };
  if (opens && now < opens) {
    const time = new Date(opens).toISOString();
    return { code: "NOT_OPEN", message: `Registration opens on ${time}.`, time };
  }
  if (closes && now > closes) {
    const time = new Date(closes).toISOString();
    return { code: "CLOSED", message: `Registration closed on ${time}.`, time };
  }
  if (!closes && startTime && now > startTime) return { code: "STARTED", message: "This event has started already." };
  return null;
}
