import type { DatabaseSync } from "node:sqlite";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf } from "../../protocol/event-record.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import { type EventStore, invitedTo, type StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { RegistrationMails } from "./registration-mails.ts";
import type { Registrations } from "./registrations.ts";
import type { Reminders } from "./reminders.ts";

export interface ComingParts {
  database: DatabaseSync;
  events: EventStore;
  registrations: Registrations;
  registrationMails: RegistrationMails;
  reminders: Reminders;
}

/** What a changed webinar means for those who come. It is kept with the change: everybody hears of a new time or link. */
export function noteChange(
  { registrations, registrationMails, reminders }: ComingParts,
  before: StoredEvent,
  event: StoredEvent,
) {
  for (const { registrationId } of takenOff(registrations, before, event))
    registrations.change(registrationId, { status: "cancelled" });
  const isMoved = before.startTime !== event.startTime || before.endTime !== event.endTime;
  if ((isMoved || before.eventNumber !== event.eventNumber) && event.endTime > Date.now()) {
    if (isMoved) reminders.skipPast(event);
    registrationMails.noteChange(event);
  }
}

/** Writes to them, and to who is invited only now. */
export async function tellChange(parts: ComingParts, event: StoredEvent) {
  await parts.registrationMails.tellChange(event);
  await registerInvited(parts, event);
}

/** Before a webinar is stored: refuses one that invites more people than it has seats for, where each gets one. */
export function expectSeats(registrations: Registrations, event: StoredEvent, before?: StoredEvent) {
  const free = registrations.freeSeats(event) + (before ? takenOff(registrations, before, event).length : 0);
  const missing = withoutSeat(registrations, event).length - Math.max(0, free);
  if (missing <= 0) return;
  const words = `There is no seat for ${String(missing)} of the people that you invite`;
  throw new Refusal(`${words}. Raise the number of tickets, or invite fewer`);
}

/** Where nobody can register by themselves, whoever is invited has a seat and gets the code. */
function withoutSeat(registrations: Registrations, event: StoredEvent) {
  if (isOn(event.enableRegistrationForm ?? true)) return [];
  const onStage = addressesOf(event.presenterInviteList);
  return [...invitedTo(event)].filter((email) => !onStage.includes(email) && !hasPlace(registrations, event, email));
}

const hasPlace = (registrations: Registrations, { eventId }: StoredEvent, email: string) =>
  (registrations.byAddress(eventId, email)?.status ?? "cancelled") !== "cancelled";

/** Who had a seat by the invitation alone, and is invited no more. */
function takenOff(registrations: Registrations, before: StoredEvent, event: StoredEvent) {
  if (isOn(event.enableRegistrationForm ?? true)) return [];
  const invited = invitedTo(event);
  return [...invitedTo(before)]
    .filter((email) => !invited.has(email))
    .flatMap((email) => registrations.byAddress(event.eventId, email) ?? [])
    .filter(({ status, name }) => status === "confirmed" && !name);
}

async function registerInvited(
  { database, events, registrations, registrationMails }: ComingParts,
  saved: StoredEvent,
) {
  for await (const some of inParts(withoutSeat(registrations, saved))) {
    const event = events.eventById(saved.eventId); // it may be changed, or gone
    if (!event) return;
    const invited = invitedTo(event);
    transaction(database, () => {
      // Two saves at once give one code, and none to whom the second invites no more.
      const left = some.filter((email) => invited.has(email) && !hasPlace(registrations, event, email));
      const added = left.flatMap((email) => registrations.add(event, { email, name: "", answers: {} }) ?? []);
      registrationMails.confirmAll(event, added);
    });
  }
}
