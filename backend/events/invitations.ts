import type { DatabaseSync } from "node:sqlite";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOnStage } from "../../protocol/event-kinds.ts";
import {
  isPremiumWebinar,
  isTeamEvent,
  messageMarkup,
  passcodeInLinks,
  passcodeOf,
} from "../../protocol/event-record.ts";
import { mailedTimes } from "../../protocol/mailed-times.ts";
import { escapeMarkup, nameMarkup } from "../../protocol/markup.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { oneByOne } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import { contained } from "../listeners.ts";
import { enoughMails, fewInvitations, fewTold, notProved } from "../outbox/mail-counts.ts";
import type { Outbox } from "../outbox/outbox.ts";
import { type EventStore, invitedTo, type StoredEvent } from "./event-store.ts";
import type { RsvpStore } from "./rsvp-store.ts";

interface Way {
  page: string;
  /** What the link says. */
  words: string;
  isOnStage: boolean;
}

/** Mails the link of an event to those whom its host invites. */
export class Invitations {
  readonly #database: DatabaseSync;
  readonly #outbox: Outbox;
  readonly #attempts: Attempts;
  readonly #accounts: Accounts;
  readonly #events: EventStore;
  readonly #rsvps: RsvpStore;

  constructor(
    database: DatabaseSync,
    outbox: Outbox,
    attempts: Attempts,
    accounts: Accounts,
    events: EventStore,
    rsvps: RsvpStore,
  ) {
    this.#database = database;
    this.#outbox = outbox;
    this.#attempts = attempts;
    this.#accounts = accounts;
    this.#events = events;
    this.#rsvps = rsvps;
    database.exec(`
      CREATE TABLE IF NOT EXISTS heldInvitations (eventId INTEGER PRIMARY KEY REFERENCES events ON DELETE CASCADE) STRICT;
      CREATE TABLE IF NOT EXISTS countedInvitations (
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, email TEXT NOT NULL, PRIMARY KEY (eventId, email)
      ) STRICT, WITHOUT ROWID;
    `);
    accounts.proved.add((userId) => this.#release(userId));
  }

  /** Invites people to a new event, once its host has proved their address: it may be somebody else's. */
  sendForNew(event: StoredEvent) {
    if (!this.#accounts.isProved(event.userId)) return;
    transaction(this.#database, () => {
      this.#database.prepare("DELETE FROM heldInvitations WHERE eventId = ?").run(event.eventId);
      this.send(event, [...invitedTo(event)]);
    });
  }

  /** Whether its invitations wait for nothing any more. */
  areSent({ eventId, userId }: StoredEvent) {
    const isHeld = this.#database.prepare("SELECT 1 FROM heldInvitations WHERE eventId = ?").get(eventId);
    return this.#accounts.isProved(userId) && !isHeld;
  }

  /** Who was counted as invited, and hears of changes. */
  countedFor({ eventId }: StoredEvent) {
    const rows = this.#database.prepare("SELECT email FROM countedInvitations WHERE eventId = ?").all(eventId);
    return new Set(rows.map(({ email }) => String(email)));
  }

  /**
   * Counts everybody as invited to whom the host hasn't written about this event: they may be strangers. Refuses more
   * than a host may invite today, and answers with how many are new.
   */
  count(event: StoredEvent, addresses: readonly string[]) {
    const counted = this.countedFor(event);
    const added = addresses.filter((address) => !counted.has(address));
    if (!added.length) return 0;
    this.#attempts.expectFrom(this.#hostOf(event), "invitations", fewInvitations, added.length);
    const add = this.#database.prepare("INSERT OR IGNORE INTO countedInvitations (eventId, email) VALUES (?, ?)");
    transaction(this.#database, () => {
      for (const address of added) add.run(event.eventId, address);
    });
    return added.length;
  }

  /**
   * Mails these people, and answers with how many will get it. With the event as it was `before`, they know of it and
   * are told what has changed.
   */
  send(event: StoredEvent, addresses: readonly string[], before: StoredEvent | null = null) {
    if (!addresses.length) return 0;
    if (!this.#accounts.isProved(event.userId)) throw notProved();
    const again = addresses.length - this.count(event, addresses);
    if (again) this.#attempts.expectFrom(this.#hostOf(event), "changes", fewTold, again);
    const stage = new Set(addressesOnStage(event));
    const onStage = addresses.filter((address) => stage.has(address));
    const others = addresses.filter((address) => !stage.has(address));
    // Whether the audience is invited, too. Where nobody can register by themselves, it gets seats and codes instead.
    const isForAll = !isPremiumWebinar(event) || isOn(event.enableRegistrationForm ?? true);
    const audienceWay = isPremiumWebinar(event)
      ? { page: "join-paid-event", words: "Save my seat" }
      : { page: "home", words: "Join the event" };
    const ways = [
      { to: onStage, page: "home", words: "Join the event", isOnStage: true },
      { to: isForAll ? others : [], ...audienceWay, isOnStage: false },
    ];
    let [reached, spared] = [0, 0];
    for (const { to, ...way } of ways) {
      if (!to.length) continue;
      const sentTo = this.#outbox.send(to, {
        ...this.#mailOf(event, way, before),
        ofEvent: event,
        goodUntil: event.endTime,
      });
      reached += sentTo.reached;
      spared += sentTo.spared;
    }
    if (spared && !reached) throw enoughMails();
    this.#rsvps.noteLinks(event.eventId, addresses);
    return reached;
  }

  /**
   * Tells people who would come in vain, if they know of the event. No limit keeps a host from deleting one or
   * uninviting people.
   */
  sendLast(event: StoredEvent, addresses: readonly string[], why: "cancelled" | "uninvited") {
    const counted = this.countedFor(event);
    const told = addresses.filter((address) => counted.has(address));
    if (!told.length || !this.areSent(event)) return;
    const host = event.hostName ?? "";
    const name = isTeamEvent(event) ? this.#tournamentOf(event) : (event.eventName ?? "");
    const what = `${nameMarkup(name)} on ${escapeMarkup(whenOf(event))}`;
    const words = {
      cancelled: `${what} will not take place.`,
      uninvited: isTeamEvent(event)
        ? `${escapeMarkup(host)} has taken your team ${escapeMarkup(event.eventName ?? "")} out of ${what}.`
        : `${escapeMarkup(host)} no longer invites you to ${what}. Your link doesn't let you in any more.`,
    };
    this.#outbox.send(told, {
      from: host,
      subject: `${why === "cancelled" ? "Cancelled" : "No longer invited"}: ${name}`,
      html: `<p>${words[why]}</p>`,
      isLast: why === "cancelled",
      ofEvent: event,
      goodUntil: event.endTime,
    });
  }

  /** Sends the invitations of hosts who have proved their address by now. What there is no room for today waits on. */
  async sendHeld() {
    const held = this.#database.prepare("SELECT eventId FROM heldInvitations").all();
    for await (const { eventId } of oneByOne(held))
      await contained(`Inviting to event ${String(eventId)}`, () => {
        const event = this.#events.eventById(Number(eventId));
        if (event && event.endTime > Date.now()) this.sendForNew(event);
      });
  }

  /** Notes all of a host's coming events, whose invitations may leave now. */
  #release(userId: number) {
    this.#database
      .prepare("INSERT OR IGNORE INTO heldInvitations SELECT eventId FROM events WHERE userId = ? AND endTime > ?")
      .run(userId, Date.now());
  }

  #hostOf = ({ userId }: StoredEvent) => this.#attempts.askerOf(userId); // whoever saved the event

  #tournamentOf({ tournamentNumber }: StoredEvent) {
    return this.#events.eventByNumber(tournamentNumber ?? "")?.eventName ?? "";
  }

  #placeOf(event: StoredEvent) {
    const place = `Your team has a place in ${nameMarkup(this.#tournamentOf(event))}.`;
    return `${place} Sign in with the address that got this email to play. All others watch.`;
  }

  #mailOf(event: StoredEvent, way: Way, before: StoredEvent | null) {
    const { page, words, isOnStage } = way;
    const host = event.hostName ?? "";
    const isMoved = before && whenOf(before) !== whenOf(event);
    const isLinkNew = before && linkOf(before, page, isOnStage) !== linkOf(event, page, isOnStage);
    const message = messageMarkup(event);
    return {
      from: host,
      subject: `${before ? "Changed" : "Invitation"}: ${event.eventName ?? ""}`,
      html: [
        `<p>${escapeMarkup(host)} ${before ? "has changed" : "invites you to"} ${nameMarkup(event.eventName ?? "")}</p>`,
        `<p>${isMoved ? "It now takes place on " : ""}${escapeMarkup(whenOf(event))}</p>`,
        message && `<p dir="auto">${message}</p>`,
        isOnStage
          ? "<p>You are invited onto the stage. Sign in with the address that got this email: only that leads there.</p>"
          : "",
        isTeamEvent(event) ? `<p>${this.#placeOf(event)}</p>` : "",
        isLinkNew ? "<p>Use this link from now on:</p>" : "",
        `<p><a href="${escapeMarkup(linkOf(event, page, isOnStage))}" style="${buttonStyle}">${words}</a></p>`,
        isTeamEvent(event) ? "" : codesOf(event),
      ].join(""),
    };
  }
}

/** The look of the link. Its room is a border, as Outlook knows no padding there. */
const buttonStyle = [
  "display: inline-block; border: solid #7C4DFF; border-width: 12px 24px; border-radius: 6px",
  "background-color: #7C4DFF; color: #FFFFFF; font-weight: bold; text-decoration: none",
].join("; ");

/** The event's ID and passcode, for people who type them. */
function codesOf(event: StoredEvent) {
  const passcode = passcodeOf(event);
  return `<p>Event ID: ${escapeMarkup(event.eventNumber)}${passcode && `<br>Passcode: ${escapeMarkup(passcode)}`}</p>`;
}

/** The link within the page, without a host name: each reader's mail has its own. */
function linkOf(event: StoredEvent, page: string, isOnStage: boolean) {
  const number = isTeamEvent(event) ? event.tournamentNumber : event.eventNumber;
  const pwd = passcodeInLinks(event);
  const query = new URLSearchParams({
    ...(pwd && { pwd }),
    ...(isTeamEvent(event) && { tid: event.eventNumber }),
    ...(isOnStage && { onStage: "true" }),
  });
  return `/${page}/${number ?? ""}${query.size ? `?${query.toString()}` : ""}`;
}

function whenOf(event: StoredEvent) {
  const { date, time, zone } = mailedTimes(event);
  return `${date}, ${time} ${zone}`;
}
