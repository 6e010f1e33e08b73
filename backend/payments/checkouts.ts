import { createHash, randomBytes } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import type { Hono } from "hono";
import { amountOf, smallestUnits } from "../../protocol/money.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { again, contained } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import { sharesOf } from "../brakes/shares.ts";
import type { NewRegistration, Registration, Registrations, Seller } from "../webinar/registrations.ts";
import type { PaymentKeys } from "./payment-keys.ts";
import { type CheckoutState, keyRefused, openFor, type PaymentProvider, untold } from "./payment-provider.ts";

const sweepPause = 60_000;
const longestOpen = 1000 * openFor + sweepPause;
/** Open checkouts of one payer: always 2, never more than 1,500. Each holds a seat that may never be paid. */
const [fewestFromOne, mostFromOne] = [2, 1500];
/** How many checkouts are asked about at once, as the provider is far away. */
const askedAtOnce = 10;
/** Milliseconds for which an answer of the provider holds, as hosts may only ask so often. */
const answerLife = 2000;

/** Where a checkout leads back to. The way for those who give up also ends it. */
const checkoutPages = { paid: "/registration-success", cancelled: "/payment-cancelled" };
const cancelPath = "/webinar/cancel-checkout/";

const newSecret = () => randomBytes(24).toString("base64url");
const hashOf = (secret: string) => createHash("sha256").update(secret).digest("hex");

interface CheckoutParts {
  database: DatabaseSync;
  registrations: Registrations;
  events: EventStore;
  paymentKeys: PaymentKeys;
  paymentProvider: PaymentProvider;
  addressOfPlatform: () => string;
  /** Tells a ticket's owner that it is paid. */
  onPaid: (event: StoredEvent, registration: Registration) => void;
  /** Tells the event's host that nobody can buy tickets any more. */
  onKeyRefused: (event: StoredEvent) => void;
}

/** Tickets that are being bought. Only the provider's word counts, asked for by the platform itself. */
export class Checkouts {
  readonly #parts: CheckoutParts;
  readonly #opening = new Map<number, Promise<string>>();
  /** The provider's last answers, by key and checkout. */
  readonly #states = new Map<string, Promise<CheckoutState>>();
  /** Hosts whose open checkouts are being looked at. */
  readonly #asked = new Set<number>();
  /** What is under way for hosts whose checkouts are being ended. */
  readonly #ending = new Map<number, Promise<unknown>>();
  readonly #stop: () => void;

  constructor(parts: CheckoutParts) {
    this.#parts = parts;
    this.#stop = again("Asking what is paid", sweepPause, () => this.#sweep());
  }

  /** The price of a ticket in the smallest unit of its currency, or 0 if it is free. */
  priceOf({ ticketPrice, currency }: StoredEvent) {
    const code = /^[A-Z]{3}$/i.test(currency ?? "") ? (currency ?? "").toUpperCase() : "USD";
    return { price: smallestUnits(Math.max(0, amountOf(ticketPrice) ?? 0), code), currency: code };
  }

  /**
   * Holds a seat for `payer`, and resolves with the address where it is paid for, or null if all seats are taken. One
   * payer holds up to half of those that the others leave.
   */
  async start(event: StoredEvent, person: NewRegistration, payer: string) {
    const { registrations } = this.#parts;
    this.#expectSale(event);
    const seats = sharesOf(registrations.openCheckoutsOf(event.eventId), 0, fewestFromOne);
    const free = Math.min(registrations.freeSeats(event), mostFromOne + 1);
    if (!seats.fits(payer, 1, free))
      throw new Refusal("Too many tickets are being paid for on your network. Try again in a few minutes", 429);
    const secret = newSecret();
    const added = registrations.add(event, {
      ...person,
      ...this.priceOf(event),
      status: "pending",
      sessionHash: hashOf(secret),
      payer,
    });
    return added && this.#open(event, added, secret);
  }

  /**
   * Opens a new checkout for an address that already holds a seat, and ends the one before. Whoever types the address
   * may be a stranger, and who has seen a checkout can follow it to the ticket. So the old one only ends for whoever
   * began it or owns the address. Resolves with null if somebody may be paying there.
   */
  async again(
    registration: Registration,
    { payer, isProved, person }: { payer: string; isProved: boolean; person: NewRegistration | null },
  ) {
    if (registration.payer !== payer && !isProved) return null;
    const { registrationId } = registration;
    if (this.#opening.has(registrationId)) return this.#openingOf(registrationId, payer); // pressed twice
    const ended = await this.#take(registration, (key, id) => this.#parts.paymentProvider.expire(key, id));
    const event = this.#parts.events.eventById(registration.eventId); // its host may have changed it meanwhile
    if (!event || ended?.status !== "cancelled") return this.#openingOf(registrationId, payer);
    this.#expectSale(event);
    const secret = newSecret();
    const held = this.#parts.registrations.admit(event, ended, {
      status: "pending",
      sessionHash: hashOf(secret),
      registeredAt: Math.max(Date.now(), ended.registeredAt + 1), // later than before, as this makes it another order
      checkoutId: null,
      checkoutUrl: null,
      payer,
      ...this.priceOf(event),
      ...(person && { name: person.name, answers: JSON.stringify(person.answers) }),
    });
    return held && this.#open(event, held, secret);
  }

  /** The address of a checkout that is open already, for whoever began it. */
  #openingOf(registrationId: number, payer: string) {
    const isTheirs = this.#parts.registrations.byId(registrationId)?.payer === payer;
    return (isTheirs && this.#opening.get(registrationId)) || null;
  }

  #open(event: StoredEvent, registration: Registration, secret: string) {
    const { registrations, paymentKeys, paymentProvider, addressOfPlatform } = this.#parts;
    const { registrationId, price, currency, email } = registration;
    const key = paymentKeys.keyOf(event.userId) ?? "";
    const open = async () => {
      try {
        const { id, url } = await paymentProvider.open(key, {
          reference: referenceOf(registration),
          title: event.eventName ?? "Webinar",
          amount: price ?? 0,
          currency: currency ?? "USD",
          email,
          paidUrl: `${addressOfPlatform()}${checkoutPages.paid}?session_id=${secret}`,
          cancelledUrl: `${addressOfPlatform()}${cancelPath}${secret}`,
        });
        registrations.change(registrationId, { checkoutId: id, checkoutUrl: url });
        return url;
      } catch (error) {
        registrations.change(registrationId, { status: "cancelled", sessionHash: null });
        if (error instanceof Refusal && error.details?.code === keyRefused) this.#noteKey(event.eventId, key, true);
        throw error;
      } finally {
        this.#opening.delete(registrationId);
      }
    };
    const opening = open();
    this.#opening.set(registrationId, opening);
    return opening;
  }

  /** The current registration that belongs to the address to which a checkout led back. */
  async bySecret(secret: string) {
    const found = this.#parts.registrations.bySession(hashOf(secret));
    return found && this.settle(found);
  }

  /** Asks the provider whether a ticket is paid, and notes it. */
  settle(registration: Registration) {
    return this.#take(registration, (key, id) => this.#stateOf(key, id));
  }

  #stateOf(key: string, checkoutId: string) {
    const asked = `${key} ${checkoutId}`;
    const known = this.#states.get(asked);
    if (known) return known;
    const state = this.#parts.paymentProvider.stateOf(key, checkoutId);
    this.#states.set(asked, state);
    setTimeout(() => this.#states.delete(asked), answerLife).unref();
    return state;
  }

  /**
   * Ends a checkout, unless somebody has just paid there, which then counts. `newKey`, if the host has one, opens it
   * too. Refuses while somebody can still pay there, as nobody would hear of it. If no key can ask about it, it stays
   * pending.
   */
  async close(registration: Registration, newKey?: string): Promise<Registration | null> {
    const { paymentProvider, registrations } = this.#parts;
    const { registrationId } = registration;
    await this.#opening.get(registrationId)?.catch(() => {}); // its buyer is about to get the address
    const now = registrations.byId(registrationId);
    if (!now) return null;
    const end = async (key: string, id: string) => {
      const checkout = await paymentProvider.expire(key, id);
      if (checkout.state === "open") throw stillOpen();
      return checkout;
    };
    const ended = await this.#take(now, end, newKey);
    const isAnew = ended?.status === "pending" && ended.checkoutId !== now.checkoutId; // begun by its buyer meanwhile
    return isAnew ? this.close(ended, newKey) : ended;
  }

  /**
   * Ends all checkouts of a host, or of one webinar, and then makes a `change` after which nobody could tell what is
   * paid: of the host's key, or of the webinar. Until that is done no checkout begins, and the host's next change
   * waits.
   */
  async closeAll<T>(owner: Seller, change: () => T | Promise<T>, newKey?: string) {
    const { userId } = owner;
    const before = this.#ending.get(userId);
    const end = async () => {
      await before?.catch(() => {}); // its own caller hears of a failure
      await this.#eachUnpaid(owner, (registration) => this.close(registration, newKey));
      return change();
    };
    const ending = end();
    this.#ending.set(userId, ending);
    try {
      return await ending;
    } finally {
      if (this.#ending.get(userId) === ending) this.#ending.delete(userId);
    }
  }

  #expectSale(event: StoredEvent) {
    if (!this.#parts.paymentKeys.keyOf(event.userId))
      throw new Refusal("Tickets can't be bought yet. Please tell the host", 409);
    // A ticket that costs nothing by now needs no checkout: the next try gets it.
    if (this.#ending.has(event.userId) || this.priceOf(event).price === 0)
      throw new Refusal("The host is changing something about the tickets. Try again in a minute", 409);
  }

  /** Serves the address to which the provider sends people who give up. Their seat is free again. */
  serve(app: Hono) {
    app.get(`${cancelPath}:secret`, async (context) => {
      const { registrations, events } = this.#parts;
      const secret = context.req.param("secret");
      const found = registrations.bySession(hashOf(secret));
      const event = found && events.eventById(found.eventId);
      if (found) await this.close(found).catch((error: unknown) => console.warn("tickets: not cancelled yet", error));
      // Paid in another tab.
      if (found && registrations.byId(found.registrationId)?.status === "paid")
        return context.redirect(`${checkoutPages.paid}?session_id=${secret}`, 303);
      return context.redirect(`${checkoutPages.cancelled}?event=${event?.eventNumber ?? ""}`, 303);
    });
  }

  stop() {
    this.#stop();
  }

  async #take(
    registration: Registration,
    ask: (key: string, checkoutId: string) => Promise<CheckoutState>,
    newKey?: string,
  ) {
    const { database, registrations, events, paymentKeys, onPaid } = this.#parts;
    const { registrationId, status, checkoutId } = registration;
    if (status !== "pending" || this.#opening.has(registrationId)) return registration;
    const host = events.hostOf(registration.eventId);
    // Whoever asked for it never got its address, so nobody can pay there.
    if (!checkoutId) return registrations.change(registrationId, { status: "cancelled", sessionHash: null });
    const key = host && paymentKeys.keyOf(host);
    let checkout = key ? await ask(key, checkoutId) : untold;
    if (newKey && isUntold(checkout)) checkout = await ask(newKey, checkoutId);
    else if (key) this.#noteKey(registration.eventId, key, checkout.state === "refused");
    const now = registrations.byId(registrationId);
    const isAnswered = now?.status !== "pending" || now.checkoutId !== checkoutId; // somebody else asked meanwhile
    if (isAnswered || isUntold(checkout) || checkout.state === "open") return now;
    // The amount isn't compared: buyers may pay in their own currency, or with taxes set at the provider.
    const isPaid = checkout.state === "paid" && checkout.reference === referenceOf(registration);
    if (!isPaid) {
      if (checkout.state === "paid") console.warn(`tickets: ${referenceOf(registration)} was paid by another order`);
      return registrations.change(registrationId, { status: "cancelled" });
    }
    const { transactionId } = checkout;
    return transaction(database, () => {
      const paid = registrations.change(registrationId, { status: "paid", transactionId, payer: null });
      const event = events.eventById(registration.eventId);
      if (paid && event) onPaid(event, paid);
      return paid;
    });
  }

  /** Notes whether the provider refuses a host's key, unless that has changed while it was asked. */
  #noteKey(eventId: number, key: string, isRefused: boolean) {
    const { events, paymentKeys, onKeyRefused } = this.#parts;
    const host = events.hostOf(eventId);
    if (!host || paymentKeys.keyOf(host) !== key) return;
    if (!paymentKeys.setRefused(host, isRefused) || !isRefused) return;
    const event = events.eventById(eventId);
    if (event) onKeyRefused(event);
  }

  /** Looks at open checkouts: people who closed the page after paying get their ticket, too. */
  #sweep() {
    for (const userId of this.#parts.registrations.sellingHosts())
      if (!this.#asked.has(userId)) {
        this.#asked.add(userId);
        void contained("Asking what is paid", () => this.#sweepOf(userId)).then(() => this.#asked.delete(userId));
      }
  }

  #sweepOf(userId: number) {
    return this.#eachUnpaid({ userId }, async (registration) => {
      // The longer ago it ended, the more rarely it is asked about, as a key may never tell.
      if (Math.random() * (Date.now() - registration.registeredAt) > longestOpen) return;
      await this.settle(registration).catch((error: unknown) => console.warn("tickets: a checkout is unclear", error));
    });
  }

  /** Works on each unpaid registration as it is when its turn comes. */
  async #eachUnpaid(owner: Seller, work: (registration: Registration) => Promise<unknown>) {
    const { registrations } = this.#parts;
    for await (const ids of inParts(registrations.unpaidOf(owner), askedAtOnce))
      await Promise.all(
        ids.map(async (id) => {
          const registration = registrations.byId(id);
          if (registration) await work(registration);
        }),
      );
  }
}

export const stillOpen = () => new Refusal("A ticket is being paid for right now. Try again in a few minutes", 409);

/**
 * Whether nobody can pay there any more, but nobody knows whether somebody has: the provider isn't reached, or the host
 * has another key by now. The seat is kept, as it may be a ticket.
 */
export const isUnclear = ({ status, registeredAt }: Registration) =>
  status === "pending" && Date.now() > registeredAt + longestOpen;

const isUntold = ({ state }: CheckoutState) => state === "untold" || state === "refused";

const referenceOf = ({ registrationId, registeredAt }: Registration) =>
  `registration-${String(registrationId)}-${String(registeredAt)}`;
