import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf } from "../../protocol/event-record.ts";
import { invitedTo, type StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { Registration, Registrations } from "./registrations.ts";

/** Refuses to store a webinar that invites more people than it has seats for, where each of them gets one. */
export function expectSeats(registrations: Registrations, event: StoredEvent, before?: StoredEvent) {
  const free = registrations.freeSeats(event) + (before ? takenOff(registrations, before, event).length : 0);
  const missing = withoutSeat(registrations, event).length - Math.max(0, free);
  if (missing <= 0) return;
  const words = `There is no seat for ${String(missing)} of the people that you invite`;
  throw new Refusal(`${words}. Raise the number of tickets, or invite fewer`);
}

/** Invited people who have no seat yet, where nobody can register by themselves: each gets one with a code. */
export function withoutSeat(registrations: Registrations, event: StoredEvent) {
  if (isOn(event.enableRegistrationForm ?? true)) return [];
  const onStage = addressesOf(event.presenterInviteList);
  return [...invitedTo(event)].filter((email) => !onStage.includes(email) && !hasPlace(registrations, event, email));
}

export const hasPlace = (registrations: Registrations, { eventId }: StoredEvent, email: string) =>
  (registrations.byAddress(eventId, email)?.status ?? "cancelled") !== "cancelled";

/** People who had a seat only by their invitation, and are invited no more. */
export function takenOff(registrations: Registrations, before: StoredEvent, event: StoredEvent) {
  const invited = invitedTo(event);
  return [...invitedTo(before)]
    .filter((email) => !invited.has(email))
    .flatMap((email) => registrations.byAddress(event.eventId, email) ?? [])
    .filter((one) => one.status === "confirmed" && isOnlyInvited(event, one));
}

/** Whether somebody has a seat by their invitation alone. They have given no name yet. */
export const isOnlyInvited = (event: StoredEvent, { name }: Registration) =>
  !isOn(event.enableRegistrationForm ?? true) && !name;
