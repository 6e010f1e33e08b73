import type { DatabaseSync } from "node:sqlite";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf } from "../../protocol/event-record.ts";
import { transaction } from "../database.ts";
import { invitedTo, type StoredEvent } from "../events/event-store.ts";
import { inParts } from "../in-parts.ts";
import type { RegistrationMails } from "./registration-mails.ts";
import type { Registrations } from "./registrations.ts";
import type { Reminders } from "./reminders.ts";

export interface ComingParts {
  database: DatabaseSync;
  registrations: Registrations;
  registrationMails: RegistrationMails;
  reminders: Reminders;
}

/** What a saved webinar means for those who come: everybody hears of a new time or link. */
export async function followChange(parts: ComingParts, before: StoredEvent, event: StoredEvent) {
  const { registrations, registrationMails, reminders } = parts;
  const isMoved = before.startTime !== event.startTime || before.endTime !== event.endTime;
  if ((isMoved || before.eventNumber !== event.eventNumber) && event.endTime > Date.now()) {
    if (isMoved) reminders.skipPast(event);
    await registrationMails.tellChange(event, registrations.comingTo(event.eventId));
  }
  if (!isOn(event.enableRegistrationForm ?? true)) await registerInvited(parts, event);
}

/** Where nobody can register by themselves, whoever is invited has a seat and gets the code. */
async function registerInvited({ database, registrations, registrationMails }: ComingParts, event: StoredEvent) {
  const onStage = addressesOf(event.presenterInviteList);
  const missing = [...invitedTo(event)].filter(
    (email) => !onStage.includes(email) && !registrations.byAddress(event.eventId, email),
  );
  for await (const some of inParts(missing)) {
    const added = transaction(database, () =>
      some.flatMap((email) => registrations.add(event, { email, name: "", answers: {} }) ?? []),
    );
    await registrationMails.confirmAll(event, added);
  }
}
