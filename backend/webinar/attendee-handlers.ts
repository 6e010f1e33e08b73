/*
 * Answers a host's calls about the people registered for a webinar: listing, approving, rejecting,
 * promoting, demoting and importing them. Each call first reaches the event through the caller's
 * right to it, before anything is written. Approving and rejecting also close an open checkout,
 * which has to be awaited, and then go on with a second reading of registration and event. Where a
 * change comes with a mail, both are made inside one transaction. Being a presenter is no status
 * of a registration: it depends on the event's invite list alone.
 */
import * as v from "valibot";
import { addressesOf } from "../../protocol/event-record.ts";
import { ofSmallestUnits, plainAmount } from "../../protocol/money.ts";
import type { BodyOf, RestHandlers } from "../../protocol/rest/call.ts";
import type { attendeeCalls, AttendeeEntry, RegistrationAnswers } from "../../protocol/rest/registration-calls.ts";
import { mostPresenters } from "../../protocol/room/audience.ts";
import { emailAddress } from "../../protocol/email-address.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import { ownEvent } from "../events/event-rights.ts";
import type { StoredEvent } from "../events/event-store.ts";
import { fewInvitations, notProved } from "../outbox/mail-counts.ts";
import { isUnclear, stillOpen } from "../payments/checkouts.ts";
import { Refusal } from "../refusal.ts";
import { hasCode, ownCodeOf, type Registration } from "./registrations.ts";
import type { RegistrationParts } from "./registration-handlers.ts";

/** Calls with which a host decides about people who registered. */
export function attendeeHandlers({
  database,
  events,
  registrations,
  checkouts,
  registrationMails,
  runningEvents,
  attempts,
}: RegistrationParts): RestHandlers<typeof attendeeCalls, UserRecord> {
  const ownById = (eventId: number, caller: UserRecord) => ownEvent(events.eventById(eventId), caller);
  // The right to a registration follows from the event that its own row names, not from an id that
  // the caller sends.
  const ownRegistration = (registrationId: number, caller: UserRecord) => {
    const registration = registrations.byId(registrationId);
    if (!registration) throw new Refusal("This registration was deleted. Load the list again", 404);
    return { registration, event: ownById(registration.eventId, caller) };
  };
  /** A registration for which nobody can pay any more. Host and buyer may have changed much meanwhile. */
  const closed = async (registrationId: number, caller: UserRecord) => {
    // The look-up in the argument checks the caller's right before a checkout is touched. Its
    // result may be out of date after the wait, hence the second one below.
    await checkouts.close(ownRegistration(registrationId, caller).registration);
    const now = ownRegistration(registrationId, caller);
    // Still pending after closing means that a payment could yet come, so the call is refused. An
    // unclear one passes, and rejecting it warns the host.
    if (now.registration.status === "pending" && !isUnclear(now.registration)) throw stillOpen();
    return now;
  };
  const presentersOf = (event: StoredEvent) => addressesOf(event.presenterInviteList);
  // Hands over the whole event with only the list replaced, so `event` must be read after the last
  // await, or old values could come back.
  const savePresenters = (event: StoredEvent, presenters: string[]) => {
    const presenterInviteList = presenters.join(",");
    events.update({ ...event, presenterInviteList });
    return { presenterInviteList };
  };

  return {
    getAttendees: ({ eventid, after }, caller) => {
      const event = ownById(eventid, caller);
      const presenters = presentersOf(event);
      const { items, hasMore } = registrations.answersOf(event.eventId, after);
      return { attendees: items.map((one) => entryOf(one, presenters)), hasMore };
    },
    approveAttendee: async ({ registrationId }, caller) => {
      const { event, registration: settled } = await closed(registrationId, caller);
      // A second approval returns the code that is there, without taking a seat or sending a mail
      // again.
      if (hasCode(settled)) return { attendee: { accessCode: ownCodeOf(settled) } };
      return transaction(database, () => {
        const admitted = registrations.admit(event, settled);
        if (!admitted) throw new Refusal("All seats are taken. Raise the number of tickets first", 409);
        registrationMails.admit(event, admitted);
        return { attendee: { accessCode: ownCodeOf(admitted) } };
      });
    },
    rejectAttendee: async ({ registrationId, reason }, caller) => {
      const { event, registration } = await closed(registrationId, caller);
      // Nothing is refunded here; the host is only told to do it. The text also goes out when the
      // registration was rejected before.
      const message = isUnclear(registration)
        ? "This ticket may be paid for. Check your Stripe account, and refund it there"
        : registration.transactionId === null
          ? ""
          : "This ticket is paid for. Refund it in your Stripe account";
      if (registration.status === "rejected") return { attendee: {}, message }; // they had the mail already
      transaction(database, () => {
        registrations.change(registrationId, { status: "rejected" });
        // Without this, a rejected person's address would stay among the presenters.
        savePresenters(event, without(presentersOf(event), registration.email));
        registrationMails.reject(event, registration, reason.trim());
      });
      // Waits for the transaction, so nobody is turned away for a rejection that couldn't be
      // stored.
      runningEvents.turnAway(event.eventNumber, [registration.accessCode, registration.mailedCode]);
      return { attendee: {}, message };
    },
    promoteAttendee: ({ registrationId, eventId }, caller) => {
      const { event, registration } = ownRegistration(registrationId, caller);
      if (event.eventId !== eventId || !hasCode(registration))
        throw new Refusal("Approve this registration first", 409);
      const presenters = presentersOf(event);
      // Both conditions count: somebody listed as presenter who never got a code by mail goes on
      // and gets one.
      if (registration.mailedCode !== null && presenters.includes(registration.email))
        return { presenterInviteList: presenters.join(",") }; // they had the mail already
      // Taken out first, so that a person listed already neither counts against the limit nor
      // appears twice.
      const others = without(presenters, registration.email);
      if (others.length >= mostPresenters)
        throw new Refusal(`A webinar has up to ${String(mostPresenters)} presenters`, 409);
      return transaction(database, () => {
        const saved = savePresenters(event, [...others, registration.email]);
        // `event` still holds the former list, so the mail gets the saved one laid over it.
        registrationMails.admit({ ...event, ...saved }, registration);
        return saved;
      });
    },
    downgradeAttendee: ({ registrationId }, caller) => {
      const { event, registration } = ownRegistration(registrationId, caller);
      // Only the list changes: the registration keeps its status and code, so the person stays on
      // as an attendee.
      return savePresenters(event, without(presentersOf(event), registration.email));
    },
    importAttendees: async ({ eventId, attendees }, caller, sender) => {
      ownById(eventId, caller);
      if (!caller.isEmailVerify) throw notProved();
      // Passes the length of the whole list before anybody is added, so addresses that fail later
      // are part of the number.
      attempts.expectFrom(sender, "invitations", fewInvitations, attendees.length);
      const errors: { email: string; reason: string }[] = [];
      let successCount = 0;
      // Each part is a transaction of its own. When a later one throws, people from earlier parts
      // stay registered although the call fails.
      for await (const some of inParts(attendees)) {
        const event = ownById(eventId, caller); // it may be changed, or gone
        successCount += addAll(event, some, errors);
      }
      return { results: { successCount, failedCount: errors.length, errors } };
    },
  };

  // Adds one part of the list and returns how many got in; the others go into the caller's
  // `errors` without stopping the rest. Take four people: one malformed address, one registered
  // already, and two new ones for a single seat. That returns 1 and adds three errors.
  function addAll(
    event: StoredEvent,
    people: BodyOf<typeof attendeeCalls.importAttendees>["attendees"],
    errors: { email: string; reason: string }[],
  ) {
    return transaction(database, () => {
      const added = people.flatMap(({ name, email }) => {
        const address = v.safeParse(emailAddress, email);
        // An address that comes twice is found here the second time, as the first is stored by
        // then.
        const reason = !address.success
          ? "This isn't an email address"
          : isThere(event, address.output)
            ? "Registered already"
            : null;
        const one = !reason && address.success && addImported(event, address.output, name);
        if (!one) errors.push({ email, reason: reason ?? "All seats are taken" });
        return one || [];
      });
      registrationMails.confirmAll(event, added);
      return added.length;
    });
  }

  // Cancelled and rejected people don't count as there, so an import can bring them back.
  function isThere({ eventId }: StoredEvent, address: string) {
    const known = registrations.byAddress(eventId, address);
    return known !== null && known.status !== "cancelled" && known.status !== "rejected";
  }

  function addImported(event: StoredEvent, email: string, name: string) {
    const known = registrations.byAddress(event.eventId, email);
    if (known && known.transactionId !== null) return registrations.admit(event, known); // paid before they were rejected
    return registrations.add(event, { email, name, answers: {} });
  }
}

/**
 * Compares letter by letter, so list and address must be spelled alike, capitals included.
 */
const without = (list: string[], address: string) => list.filter((one) => one !== address);

/**
 * Without a price the amount is that of 0 in USD, while `currency` still goes out as stored.
 */
const entryOf = (one: Registration & { answers: RegistrationAnswers }, presenters: string[]): AttendeeEntry => ({
  id: one.registrationId,
  registration_id: one.registrationId,
  full_name: one.name,
  email: one.email,
  price: plainAmount(ofSmallestUnits(one.price ?? 0, one.currency ?? "USD")),
  currency: one.currency,
  role: presenters.includes(one.email) ? "presenter" : "attendee",
  status: one.status,
  payment_method: one.transactionId && "Card",
  transaction_id: one.transactionId,
  is_unclear: isUnclear(one),
  registered_at: one.registeredAt,
  access_code: hasCode(one) ? ownCodeOf(one) : null,
  responses: one.answers,
});
