import type { DatabaseSync } from "node:sqlite";
import * as v from "valibot";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf, isPaidEvent } from "../../protocol/event-record.ts";
import type { RestHandlers, Sender } from "../../protocol/rest/call.ts";
import type { registerCalls, RegistrationAnswers } from "../../protocol/rest/registration-calls.ts";
import { emailAddress } from "../../protocol/email-address.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { answersProblem, closedBecause, personNameIn } from "../../protocol/webinar/registration-rules.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { transaction } from "../database.ts";
import { expectToCome } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { type Checkouts, isUnclear } from "../payments/checkouts.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { EventDesigns } from "./event-designs.ts";
import type { RegistrationMails } from "./registration-mails.ts";
import { hasCode, ownCodeOf, type Registration, type Registrations } from "./registrations.ts";

/** How many may register: a whole hall may sit behind one network, and some people mistype. */
const newRegistrations = { person: 300, network: 5000, within: 10 * 60_000 };
/** People whom one may register in a day: strangers, perhaps, who get mails in the host's name, now or later. */
const peopleOfDay = { person: 500, network: 10_000, all: 400_000, within: 24 * 60 * 60_000 };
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

export interface RegistrationParts {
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
      if (!isProved) attempts.expectFrom(sender, `registration mails to ${address}`, mailsToOne);
      attempts.expectFrom(sender, "registered people", peopleOfDay);
      if (!isFree(event)) {
        const paymentUrl = await checkouts.start(event, person, attempts.payerOf(sender));
        if (!paymentUrl) throw soldOut();
        return { registration: { paymentUrl, requiresPayment: true } };
      }
      // Presenters and invited people get their code by mail, or anybody who types their address could come in as them.
      const isNamed = isForInvited || addressesOf(event.presenterInviteList).includes(address);
      const isByMail = isNamed && !isProved;
      const isMailed = isByMail || registrationMails.isOn(event, "confirmation");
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
