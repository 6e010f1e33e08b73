import type { DatabaseSync } from "node:sqlite";
import * as v from "valibot";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf, isPaidEvent } from "../../protocol/event-record.ts";
import { ofSmallestUnits, plainAmount } from "../../protocol/money.ts";
import type { BodyOf, RestHandlers, Sender } from "../../protocol/rest/call.ts";
import type {
  attendeeCalls,
  AttendeeEntry,
  registerCalls,
  RegistrationAnswers,
} from "../../protocol/rest/registration-calls.ts";
import { mostPresenters } from "../../protocol/room/audience.ts";
import { emailAddress } from "../../protocol/email-address.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { answersProblem, closedBecause, personNameIn } from "../../protocol/webinar/registration-rules.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import { expectToCome, ownEvent } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { fewInvitations, notProved } from "../outbox/mail-counts.ts";
import { type Checkouts, isUnclear, stillOpen } from "../payments/checkouts.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { EventDesigns } from "./event-designs.ts";
import type { RegistrationMails } from "./registration-mails.ts";
import { hasCode, ownCodeOf, type Registration, type Registrations } from "./registrations.ts";

/** How many may register: a whole hall may sit behind one network, and some people mistype. */
const newRegistrations = { person: 300, network: 5000, within: 10 * 60_000 };
/** Registrations that send a mail in the host's name. They count for whoever registers. */
const mailedRegistrations = { person: 500, network: 10_000, all: 400_000, within: 24 * 60 * 60_000 };
/** Mails to one address about all webinars together, as anybody may type it. */
const mailsToOne = {
  person: 50,
  network: 50,
  within: 24 * 60 * 60_000,
  words: "This address was registered very often today. If it is yours, sign in with it",
};
/** How often one address may get a checkout again. */
const checkoutsAgain = { person: 20, network: 20, within: 10 * 60_000 };
const mailsAgain = { person: 5, network: 5, within: 24 * 60 * 60_000 };

interface RegistrationParts {
  database: DatabaseSync;
  events: EventStore;
  designs: EventDesigns;
  registrations: Registrations;
  checkouts: Checkouts;
  registrationMails: RegistrationMails;
  runningEvents: RunningEvents;
  attempts: Attempts;
}

/** What visitors of a registration page ask. */
export function registerHandlers({
  database,
  events,
  designs,
  registrations,
  checkouts,
  registrationMails,
  runningEvents,
  attempts,
}: RegistrationParts): RestHandlers<typeof registerCalls, UserRecord> {
  /** A person who registers. Refuses a form that isn't filled in as it should be. */
  const personIn = ({ eventId }: StoredEvent, email: string, answers: RegistrationAnswers) => {
    const questions = designs.formOf(eventId);
    const problem = answersProblem(questions, answers);
    if (problem) throw new Refusal(problem, 400, { code: "ANSWERS" });
    return { email, name: personNameIn(answers, questions), answers };
  };

  const openWebinar = (eventId: number) => {
    const event = events.eventById(eventId);
    if (!event || !isPaidEvent(event) || !isOn(event.isWebinarMode))
      throw new Refusal("There is no such webinar, or it was deleted", 404);
    expectToCome(event, runningEvents);
    return event;
  };
  const isFree = (event: StoredEvent) => checkouts.priceOf(event).price === 0;

  return {
    registerForWebinar: async ({ eventid, responses, isReturning }, caller, sender) => {
      attempts.expectFrom(sender, "registrations", newRegistrations);
      const asked = openWebinar(eventid);
      const email = v.safeParse(emailAddress, responses["email"]);
      if (!email.success) throw new Refusal("Please enter your email address");

      // People who have a place come in by their address, even when nobody else can register.
      const address = email.output;
      const isProved = provedEmailOf(caller) === address;
      const found = registrations.byAddress(eventid, address);
      if (found?.status === "pending") {
        attempts.expectFrom(sender, `checkouts again of ${address} for ${String(eventid)}`, checkoutsAgain);
        const now = await (isFree(asked) ? checkouts.close(found) : checkouts.settle(found));
        // A ticket that costs nothing by now lets them in, whether or not they paid before.
        if (isFree(asked) && now?.status === "pending")
          registrations.change(found.registrationId, { status: "cancelled" });
      }
      const event = openWebinar(eventid); // its host may have changed it meanwhile
      const known = registrations.byAddress(eventid, address); // who registers twice at once pays once
      if (known?.status === "pending") {
        const person = isReturning ? null : personIn(event, address, responses); // they may have come back to correct it
        const paymentUrl = await checkouts.again(known, { payer: attempts.payerOf(sender), isProved, person });
        if (!paymentUrl) throw isUnclear(known) ? unclear() : beingPaid();
        return { registration: { paymentUrl, requiresPayment: true } };
      }
      if (known && known.status !== "cancelled") return answerAgain(event, known, isProved, sender);

      if (isReturning) throw new Refusal("This address isn't registered for this webinar", 404);
      const closed = closedBecause(event, registrations.seatsTaken(event.eventId), Date.now());
      if (closed) throw new Refusal(closed.message, 409, { ...closed });
      const isForInvited = isOn(event.isOnlyInvitedAttendees);
      if (isForInvited && !events.isInvited(address, event.eventId))
        throw new Refusal("Only invited people can register. Use the address that was invited", 403);

      const person = personIn(event, address, responses);
      if (!isFree(event)) {
        const paymentUrl = await checkouts.start(event, person, attempts.payerOf(sender));
        if (!paymentUrl) throw soldOut();
        return { registration: { paymentUrl, requiresPayment: true } };
      }
      // Presenters and invited people get their code by mail, or anybody who types their address could come in as them.
      const isNamed = isForInvited || addressesOf(event.presenterInviteList).includes(address);
      const isByMail = isNamed && !isProved;
      const isMailed = isByMail || registrationMails.isOn(event, "confirmation");
      if (isMailed && !isProved) attempts.expectFrom(sender, `registration mails to ${address}`, mailsToOne);
      if (isMailed) attempts.expectFrom(sender, "emailed registrations", mailedRegistrations);
      const { registration, isTold } = transaction(database, () => {
        const registration = registrations.add(event, person);
        if (!registration) throw soldOut();
        const isTold = isMailed && registrationMails.confirm(event, registration, attempts.payerOf(sender));
        return { registration, isTold };
      });
      if (isByMail && !isTold) throw hadMany(); // their seat stays
      return isByMail ? toldByMail(event, "You are registered") : ticketOf(event, registration, isProved);
    },
    getRegistrationConfirmation: async ({ sessionId }) => {
      const registration = await checkouts.bySecret(sessionId);
      const event = registration && events.eventById(registration.eventId);
      if (!event) throw new Refusal("There is no such ticket", 404);
      if (!hasCode(registration)) return { status: registration.status };
      const { eventName, eventNumber, startTime, endTime } = event;
      return { status: "confirmed", accessCode: registration.accessCode, eventName, eventNumber, startTime, endTime };
    },
  };

  /** The answer to an address that has registered already. It says nothing that only the address's owner may know. */
  function answerAgain(event: StoredEvent, known: Registration, isProved: boolean, sender: Sender) {
    if (!hasCode(known)) throw new Refusal("This address can't register for this webinar. Ask its host", 409);
    if (isProved) return ticketOf(event, known, isProved);
    attempts.expectFrom(sender, `codes again to ${known.email} of ${String(event.eventId)}`, mailsAgain);
    attempts.expectFrom(sender, `registration mails to ${known.email}`, mailsToOne);
    if (!registrationMails.confirm(event, known, attempts.payerOf(sender))) throw hadMany();
    return toldByMail(event, "This address is registered already, and counts for one person");
  }

  /** An answer that says the code comes by mail. */
  function toldByMail(event: StoredEvent, words: string) {
    const isMailHeld = !registrationMails.maySend(event);
    const way = isMailHeld
      ? "comes by email once the host has verified their own address. Until then the host can tell you"
      : "was emailed to you";
    return { registration: { isMailHeld }, message: `${words}. Your access code ${way}` };
  }
}

/** What a page gets after registering. Whoever only typed the address gets the code that proves nothing. */
const ticketOf = ({ startTime, endTime }: StoredEvent, registration: Registration, isProved: boolean) => ({
  registration: { accessCode: isProved ? ownCodeOf(registration) : registration.accessCode },
  startTime,
  endTime,
});

const hadMany = () => new Refusal("This address got many emails from this host today. Try again tomorrow", 429);
const beingPaid = () =>
  new Refusal(
    "This ticket is being paid for now. Go on where that began, sign in with this address, or try again in half an hour",
    409,
  );
const unclear = () =>
  new Refusal(
    "Whether this ticket is paid can't be asked now: the host's Stripe account doesn't answer. If it is, your access code comes by email once it does. Please tell the host",
    409,
  );
const soldOut = () => new Refusal("Sorry, all tickets have been sold.", 409, { code: "SOLD_OUT" });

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
  const ownRegistration = (registrationId: number, caller: UserRecord) => {
    const registration = registrations.byId(registrationId);
    if (!registration) throw new Refusal("This registration was deleted. Load the list again", 404);
    return { registration, event: ownById(registration.eventId, caller) };
  };
  /** A registration for which nobody can pay any more. Host and buyer may have changed much meanwhile. */
  const closed = async (registrationId: number, caller: UserRecord) => {
    await checkouts.close(ownRegistration(registrationId, caller).registration);
    const now = ownRegistration(registrationId, caller);
    if (now.registration.status === "pending" && !isUnclear(now.registration)) throw stillOpen();
    return now;
  };
  const presentersOf = (event: StoredEvent) => addressesOf(event.presenterInviteList);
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
      const message = isUnclear(registration)
        ? "This ticket may be paid for. Check your Stripe account, and refund it there"
        : registration.transactionId === null
          ? ""
          : "This ticket is paid for. Refund it in your Stripe account";
      if (registration.status === "rejected") return { attendee: {}, message }; // they had the mail already
      transaction(database, () => {
        registrations.change(registrationId, { status: "rejected" });
        savePresenters(event, without(presentersOf(event), registration.email));
        registrationMails.reject(event, registration, reason.trim());
      });
      runningEvents.turnAway(event.eventNumber, [registration.accessCode, registration.mailedCode]);
      return { attendee: {}, message };
    },
    promoteAttendee: ({ registrationId, eventId }, caller) => {
      const { event, registration } = ownRegistration(registrationId, caller);
      if (event.eventId !== eventId || !hasCode(registration))
        throw new Refusal("Approve this registration first", 409);
      const presenters = presentersOf(event);
      if (registration.mailedCode !== null && presenters.includes(registration.email))
        return { presenterInviteList: presenters.join(",") }; // they had the mail already
      const others = without(presenters, registration.email);
      if (others.length >= mostPresenters)
        throw new Refusal(`A webinar has up to ${String(mostPresenters)} presenters`, 409);
      return transaction(database, () => {
        const saved = savePresenters(event, [...others, registration.email]);
        registrationMails.admit({ ...event, ...saved }, registration);
        return saved;
      });
    },
    downgradeAttendee: ({ registrationId }, caller) => {
      const { event, registration } = ownRegistration(registrationId, caller);
      return savePresenters(event, without(presentersOf(event), registration.email));
    },
    importAttendees: async ({ eventId, attendees }, caller, sender) => {
      ownById(eventId, caller);
      if (!caller.isEmailVerify) throw notProved();
      attempts.expectFrom(sender, "invitations", fewInvitations, attendees.length);
      const errors: { email: string; reason: string }[] = [];
      let successCount = 0;
      for await (const some of inParts(attendees)) {
        const event = ownById(eventId, caller); // it may be changed, or gone
        successCount += addAll(event, some, errors);
      }
      return { results: { successCount, failedCount: errors.length, errors } };
    },
  };

  function addAll(
    event: StoredEvent,
    people: BodyOf<typeof attendeeCalls.importAttendees>["attendees"],
    errors: { email: string; reason: string }[],
  ) {
    return transaction(database, () => {
      const added = people.flatMap(({ name, email }) => {
        const address = v.safeParse(emailAddress, email);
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

const without = (list: string[], address: string) => list.filter((one) => one !== address);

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
