import type { DatabaseSync } from "node:sqlite";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOnStage } from "../../protocol/event-kinds.ts";
import { isPremiumWebinar, passcodeInLinks, plannedEndOf } from "../../protocol/event-record.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { EventDesigns } from "../webinar/event-designs.ts";
import { hasPlace, takenOff, withoutSeat } from "../webinar/registered-people.ts";
import type { RegistrationMails } from "../webinar/registration-mails.ts";
import { hasCode, type Registrations } from "../webinar/registrations.ts";
import type { Reminders } from "../webinar/reminders.ts";
import { type EventStore, invitedTo, type StoredEvent } from "./event-store.ts";
import type { Invitations } from "./invitations.ts";

/** How somebody gets in: by a code of their own, signed in on the stage, or by the event's link. */
type Way = "code" | "stage" | "link";

interface PeopleParts {
  database: DatabaseSync;
  events: EventStore;
  invitations: Invitations;
  designs: EventDesigns;
  registrations: Registrations;
  registrationMails: RegistrationMails;
  reminders: Reminders;
  runningEvents: RunningEvents;
}

/**
 * Tells people who were asked to come to an event of its changes. Each gets one mail for a change. What a host does for
 * one person alone has its own mail, or none.
 */
export class EventPeople {
  readonly #parts: PeopleParts;

  constructor(parts: PeopleParts) {
    this.#parts = parts;
  }

  /** Everybody whom the host has asked, each with their best way in. Others have registered by themselves. */
  peopleOf(event: StoredEvent) {
    const stage = new Set(addressesOnStage(event));
    const invited = invitedTo(event);
    const registered = this.#parts.registrations.amongst(event.eventId, invited);
    const people = new Map<string, Way>();
    for (const address of invited) {
      const registration = registered.get(address);
      if (registration?.status === "rejected") continue;
      people.set(address, registration && hasCode(registration) ? "code" : stage.has(address) ? "stage" : "link");
    }
    return people;
  }

  /**
   * Writes to people within the transaction that stores an event. `before` is null for a new one. Afterwards `tellRest`
   * writes to those who have a code.
   */
  tell(before: StoredEvent | null, event: StoredEvent) {
    const { invitations, designs, registrations, registrationMails, reminders, runningEvents } = this.#parts;
    const losesSeat = before && isPremiumWebinar(event) ? takenOff(registrations, before, event) : [];
    for (const { registrationId } of losesSeat) registrations.change(registrationId, { status: "cancelled" });
    const isMoved = !!before && (before.startTime !== event.startTime || plannedEndOf(before) !== plannedEndOf(event));
    const isToCome = isMoved && event.endTime > Date.now(); // again, also when it was ended before
    if (!isToCome && runningEvents.isOver(event.eventNumber)) return;
    if (!before) {
      if (!isPremiumWebinar(event)) invitations.sendForNew(event); // its page comes with the next save
      return;
    }
    if (isMoved) reminders.skipPast(event);
    if (isMoved || before.eventNumber !== event.eventNumber) registrationMails.noteChange(event);
    if (isPremiumWebinar(event) && !designs.has(event.eventId)) invitations.sendForNew(event);
    else if (invitations.areSent(event)) this.#tellInvited(before, event, isMoved);
    // Counted here, where a refusal undoes the save: a host whose address isn't proved has invited nobody yet.
    if (isPremiumWebinar(event)) invitations.count(event, withoutSeat(registrations, event));
  }

  #tellInvited(before: StoredEvent, event: StoredEvent, isMoved: boolean) {
    const { invitations, registrations, registrationMails } = this.#parts;
    const [known, invited] = [this.peopleOf(before), this.peopleOf(event)];
    const others = [...invited].filter(([, way]) => way !== "code");
    const counted = invitations.countedFor(event); // not who was added while it was over, or had no page
    // A premium webinar's links differ: the one to its stage doesn't lead into its audience.
    const isAdded = ([address, way]: [string, Way]) =>
      !known.has(address) ||
      !counted.has(address) ||
      (known.get(address) !== way && (way === "stage" || isPremiumWebinar(event)));
    invitations.send(event, others.filter(isAdded).map(addressIn));
    if (isMoved || !isSameLink(before, event))
      invitations.send(event, others.filter((one) => !isAdded(one)).map(addressIn), before);

    const stageBefore = addressesOnStage(before);
    const presenters = addressesOnStage(event).filter(
      (address) => invited.get(address) === "code" && !stageBefore.includes(address),
    );
    registrationMails.confirmAll(event, [...registrations.amongst(event.eventId, presenters).values()]);

    const left = [...known].filter(([address, way]) => !invited.has(address) && !letsIn(before, event, way));
    invitations.sendLast(event, left.map(addressIn), "uninvited");
  }

  /** Writes to those who have a code, and gives seats to those who are newly invited. */
  async tellRest(event: StoredEvent) {
    await this.#parts.registrationMails.tellChange(event);
    const isToCome = !this.#parts.runningEvents.isOver(event.eventNumber);
    if (isPremiumWebinar(event) && isToCome) await this.#registerInvited(event);
  }

  /** Writes to everybody before an event is deleted. An "uninvited" team leaves a tournament that takes place. */
  async tellLast(event: StoredEvent, why: "cancelled" | "uninvited" = "cancelled") {
    const { invitations, registrations, registrationMails, runningEvents } = this.#parts;
    if (runningEvents.isOver(event.eventNumber)) return;
    const holders = registrations.holdersOf(event.eventId);
    const told = new Set(holders.map(({ email }) => email));
    const others = [...this.peopleOf(event).keys()].filter((address) => !told.has(address));
    invitations.sendLast(event, others, why);
    await registrationMails.tellCancelled(event, holders);
  }

  async #registerInvited(saved: StoredEvent) {
    const { database, events, registrations, registrationMails } = this.#parts;
    for await (const some of inParts(withoutSeat(registrations, saved))) {
      const event = events.eventById(saved.eventId); // it may be changed, or gone
      if (!event) return;
      const invited = invitedTo(event);
      transaction(database, () => {
        // Two saves at once make one code, and none for people whom the second no longer invites.
        const left = some.filter((email) => invited.has(email) && !hasPlace(registrations, event, email));
        const added = left.flatMap((email) => registrations.add(event, { email, name: "", answers: {} }) ?? []);
        registrationMails.confirmAll(event, added);
      });
    }
  }
}

const addressIn = ([address]: [string, Way]) => address;

const isSameLink = (before: StoredEvent, event: StoredEvent) =>
  before.eventNumber === event.eventNumber &&
  before.tournamentNumber === event.tournamentNumber &&
  passcodeInLinks(before) === passcodeInLinks(event);

/** Whether somebody who isn't invited any more still gets in, by this way. */
function letsIn(before: StoredEvent, event: StoredEvent, way: Way) {
  if (way === "code") return true;
  if (isOn(event.isOnlyInvitedAttendees) || !isSameLink(before, event)) return false;
  return !isPremiumWebinar(event) || (way === "link" && isOn(event.enableRegistrationForm ?? true));
}
