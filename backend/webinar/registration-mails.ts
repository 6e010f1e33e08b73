import type { DatabaseSync } from "node:sqlite";
import { addressesOf, messageMarkup } from "../../protocol/event-record.ts";
import { escapeMarkup, nameMarkup } from "../../protocol/markup.ts";
import { eventImagePath } from "../../protocol/rest/event-calls.ts";
import { calendarEntryPath, guestName } from "../../protocol/rest/registration-calls.ts";
import { readDocument } from "../../protocol/webinar/kept-fields.ts";
import { type MailedPerson, mailedWebinar, writtenMail } from "../../protocol/webinar/mail-markup.ts";
import {
  defaultMails,
  defaultTemplate,
  emailRuleSettings,
  emailTemplateConfig,
  type EmailTemplate,
  type MailKey,
  mailRules,
  newEmailBlock,
} from "../../protocol/webinar/mail-template.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import type { KeptPictures } from "../files/kept-pictures.ts";
import { contained } from "../listeners.ts";
import { enoughMails } from "../outbox/mail-counts.ts";
import type { NewMail, Outbox, SentTo } from "../outbox/outbox.ts";
import type { Seal } from "../sealed.ts";
import { calendarEntry } from "./calendar-entry.ts";
import type { EventDesigns } from "./event-designs.ts";
import { isOnlyInvited } from "./registered-people.ts";
import { hasCode, mayEnter, ownCodeOf, type Registration, type Registrations } from "./registrations.ts";

interface MailParts {
  database: DatabaseSync;
  outbox: Outbox;
  accounts: Accounts;
  events: EventStore;
  designs: EventDesigns;
  banners: KeptPictures;
  registrations: Registrations;
  calendarSeal: Seal;
}

/** A short mail with the webinar's own details, without which people couldn't know which one is meant. */
const notice = (subject: string, ...words: string[]): EmailTemplate => ({
  subject,
  blocks: [
    newEmailBlock("text", { content: ["Hi {first_name},", ...words].join("\n\n") }),
    newEmailBlock("event-details"),
    newEmailBlock("button", { text: "Join the Webinar", url: "{join_link}" }),
  ],
});

/** What presenters get in place of the confirmation. */
const stageMail = notice(
  "You present: {{webinar_name}}",
  "{{host_name}} has made you a presenter of this webinar. Your access code brings you onto the stage.",
);

/** What people get in place of the confirmation who haven't registered. */
const invitationMail = (event: StoredEvent) =>
  notice(
    "Invitation: {{webinar_name}}",
    "{{host_name}} invites you to this webinar. Your seat is booked.",
    ...[messageMarkup(event)].filter(Boolean),
  );

/** The mails to people who have a seat in a webinar, as its host wrote them. */
export class RegistrationMails {
  readonly #parts: MailParts;

  constructor(parts: MailParts) {
    this.#parts = parts;
    parts.database.exec(`
      CREATE TABLE IF NOT EXISTS heldMails (
        registrationId INTEGER PRIMARY KEY REFERENCES registrations ON DELETE CASCADE,
        reason TEXT NOT NULL -- of a rejection
      ) STRICT;
    `);
  }

  /** Whether the host wants a mail to be sent. */
  isOn(event: StoredEvent, key: MailKey) {
    const settings = readDocument(emailRuleSettings, this.#parts.designs.one(event.eventId, "emailSettings"));
    return (settings ?? this.#mailsOf(event).settings)[mailRules[key]];
  }

  /** Whether a host's address is proved, so that they may write to strangers. Mails about seats wait until it is. */
  maySend({ userId }: StoredEvent) {
    return this.#parts.accounts.isProved(userId);
  }

  /** Sends the code that opens the room to `awaitedBy`, who waits for it. False if they had many mails of this host. */
  confirm(event: StoredEvent, registration: Registration, awaitedBy: string) {
    return !this.#sendEntry(event, [registration], { awaitedBy });
  }

  /** Sends the code to somebody whom the host lets in, or onto the stage. */
  admit(event: StoredEvent, registration: Registration) {
    if (this.#sendEntry(event, [registration])) throw enoughMails();
  }

  /** Sends codes to people whom the host has registered: in parts, each stored with its seats. */
  confirmAll(event: StoredEvent, some: readonly Registration[]) {
    this.#sendEntry(event, some);
  }

  remind(event: StoredEvent, key: MailKey, registrations: readonly Registration[], goodUntil: number) {
    return this.#send(event, this.#writtenFor(event, key) ?? defaultTemplate(key), registrations, { goodUntil });
  }

  /** Notes that everybody who comes has to hear of a change. Stored with the change, so a restart loses nothing. */
  noteChange({ eventId }: StoredEvent) {
    this.#parts.database
      .prepare(
        `INSERT OR REPLACE INTO heldMails SELECT registrationId, '' FROM registrations WHERE eventId = ? AND ${mayEnter}`,
      )
      .run(eventId);
  }

  /** Tells people of the change that was noted. */
  async tellChange({ eventId }: StoredEvent) {
    const template = notice("Changed: {{webinar_name}}", "The webinar has changed. This is how it is now:");
    const held = this.#heldOf(eventId);
    const coming = held.size ? this.#parts.registrations.comingTo(eventId) : [];
    const people = coming.filter((one) => held.has(one.registrationId));
    await this.#release(eventId, people, (event, released) =>
      this.#send(event, template, released, { hasEntry: true }),
    );
  }

  async tellCancelled(event: StoredEvent, registrations: readonly Registration[]) {
    const words = "Hi {first_name},\n\n{{webinar_name}} on {{webinar_date}} will not take place.\n\n{{host_name}}";
    const template = { subject: "Cancelled: {{webinar_name}}", blocks: [newEmailBlock("text", { content: words })] };
    for await (const some of inParts(registrations)) this.#send(event, template, some, { isLast: true });
  }

  reject(event: StoredEvent, registration: Registration, reason: string) {
    if (!this.maySend(event)) {
      this.#hold([registration], reason);
      return;
    }
    if (this.#tellRejected(event, registration, reason).spared) throw enoughMails();
  }

  #tellRejected(event: StoredEvent, registration: Registration, reason: string) {
    const deed = hasCode(registration) ? "has cancelled" : "could not accept";
    const seat = isOnlyInvited(event, registration) ? "invitation" : "registration";
    return this.#parts.outbox.send(registration.email, {
      from: event.hostName ?? "",
      subject: `Your ${seat}: ${event.eventName ?? ""}`,
      html: [
        `<p>${escapeMarkup(event.hostName ?? "The host")} ${deed} your ${seat} for `,
        `${nameMarkup(event.eventName ?? "")}.</p>`,
        reason && `<p dir="auto">${escapeMarkup(reason)}</p>`,
      ].join(""),
      about: aboutOf(event),
      goodUntil: event.endTime,
      ofEvent: event,
    });
  }

  /** How many mails of a webinar have yet to leave. */
  waiting(event: StoredEvent) {
    return this.#parts.outbox.waitingAbout(aboutOf(event)) + this.#heldOf(event.eventId).size;
  }

  #hold(registrations: readonly Registration[], reason = "") {
    const { database } = this.#parts;
    const hold = database.prepare("INSERT OR REPLACE INTO heldMails VALUES (?, ?)");
    transaction(database, () => {
      for (const { registrationId } of registrations) hold.run(registrationId, reason);
    });
  }

  /** Drops waiting mails, and answers with the people who had one. */
  #forgetHeld(registrations: readonly Registration[]) {
    const forget = this.#parts.database.prepare("DELETE FROM heldMails WHERE registrationId = ?");
    return registrations.filter(({ registrationId }) => forget.run(registrationId).changes > 0);
  }

  /** Sends waiting mails, in parts that no other run has sent meanwhile. Each tells of the webinar as it is by then. */
  async #release(
    eventId: number,
    people: readonly Registration[],
    send: (event: StoredEvent, released: Registration[]) => void,
  ) {
    const { database, events } = this.#parts;
    for await (const some of inParts(people)) {
      const event = events.eventById(eventId);
      if (!event || !this.maySend(event)) return;
      transaction(database, () => send(event, this.#forgetHeld(some)));
    }
  }

  /** Why people's mails wait, by their registration. */
  #heldOf(eventId: number) {
    const rows = this.#parts.database
      .prepare(
        "SELECT registrationId, reason FROM heldMails JOIN registrations USING (registrationId) WHERE eventId = ?",
      )
      .all(eventId);
    return new Map(rows.map(({ registrationId, reason }) => [Number(registrationId), String(reason)]));
  }

  /** Sends each person one mail for all that has waited, which tells how things are now. */
  async sendHeld() {
    const { database, events } = this.#parts;
    const waiting = database
      .prepare("SELECT DISTINCT eventId FROM heldMails JOIN registrations USING (registrationId)")
      .all();
    for (const { eventId } of waiting)
      await contained(`Sending what waited about event ${String(eventId)}`, async () => {
        const event = events.eventById(Number(eventId));
        if (event && this.maySend(event)) await this.#sendHeldOf(event);
      });
  }

  async #sendHeldOf({ eventId }: StoredEvent) {
    const held = this.#heldOf(eventId);
    const people = this.#parts.registrations.of(eventId).filter(({ registrationId }) => held.has(registrationId));
    await this.#release(eventId, people, (event, released) => {
      if (event.endTime < Date.now()) return;
      this.#sendEntry(event, released.filter(hasCode), { isAnswer: true });
      for (const one of released)
        if (one.status === "rejected") this.#tellRejected(event, one, held.get(one.registrationId) ?? "");
    });
  }

  /** Sends the code that opens the room, or the stage. Answers with how many had too many mails for it. */
  #sendEntry(
    event: StoredEvent,
    people: readonly Registration[],
    options: Pick<NewMail, "awaitedBy" | "isAnswer"> = {},
  ) {
    const presenters = addressesOf(event.presenterInviteList);
    const written = this.#writtenFor(event, "confirmation");
    const confirmation = written ?? defaultTemplate("confirmation");
    const invitation = written ?? invitationMail(event);
    const templateFor = (one: Registration) =>
      presenters.includes(one.email) ? stageMail : isOnlyInvited(event, one) ? invitation : confirmation;
    let allSpared = 0;
    for (const [template, some] of Map.groupBy(people, templateFor))
      allSpared += this.#send(event, template, some, { ...options, hasEntry: true }).spared;
    return allSpared;
  }

  /** Gives presenters a code that only ever comes by mail, as the stage opens by no other. */
  #withStageCodes({ presenterInviteList }: StoredEvent, people: readonly Registration[]) {
    const presenters = addressesOf(presenterInviteList);
    return people.map((one) =>
      one.mailedCode === null && presenters.includes(one.email) ? this.#parts.registrations.drawMailedCode(one) : one,
    );
  }

  #mailsOf({ eventId }: StoredEvent) {
    const { designs } = this.#parts;
    return readDocument(emailTemplateConfig, designs.one(eventId, "emailSectionConfig")) ?? defaultMails();
  }

  /** A mail that the host has written, or null. */
  #writtenFor(event: StoredEvent, key: MailKey) {
    const template = this.#mailsOf(event).templates?.[key];
    return template?.blocks.length ? template : null;
  }

  #send(
    event: StoredEvent,
    template: EmailTemplate,
    people: readonly Registration[],
    {
      hasEntry = false,
      ...options
    }: Pick<NewMail, "awaitedBy" | "goodUntil" | "isAnswer" | "isLast"> & { hasEntry?: boolean } = {},
  ): SentTo {
    const registrations = this.#withStageCodes(event, people);
    if (!this.maySend(event)) {
      if (hasEntry) this.#hold(registrations);
      return { reached: 0, spared: 0 };
    }
    const banner = this.#parts.banners.nameOf(event.eventId);
    const address = banner ? `${eventImagePath}${String(event.eventId)}/${banner}` : "";
    const entry = {
      name: "webinar.ics",
      type: "text/calendar",
      content: calendarEntry(event, "{join_link}", this.#parts.calendarSeal),
    };
    const sentTo = this.#parts.outbox.send(
      registrations.map((one) => ({ address: one.email, values: { ...personOf(event, one) } })),
      {
        from: event.hostName ?? "",
        ...writtenMail(template, mailedWebinar(event, address)),
        attachments: hasEntry ? [entry] : undefined,
        goodUntil: event.endTime,
        ...options,
        about: aboutOf(event),
        ofEvent: event,
      },
    );
    if (hasEntry) this.#forgetHeld(registrations); // this mail has told them everything
    return sentTo;
  }
}

const aboutOf = ({ eventId }: StoredEvent) => `webinar ${String(eventId)}`;

/** The first name to greet somebody by. Anybody can register anybody, so what may be an address isn't used. */
function firstNameOf(name: string) {
  const [before = "", after = ""] = name.split(",").map((part) => part.trim());
  const isFamilyName = after !== "" && /^(\S+|\p{Ll}.*)$/u.test(before); // "Groß, Jörg", and not "Jörg Groß, PhD"
  const [first = ""] = (isFamilyName ? after : before).split(/\s+/);
  return /^[^./:\\@]{1,40}$/.test(first) ? first : "there";
}

function personOf({ eventNumber }: StoredEvent, registration: Registration): MailedPerson {
  const { name } = registration;
  const code = ownCodeOf(registration);
  return {
    first_name: name === guestName ? "there" : firstNameOf(name),
    join_link: `/home/${eventNumber}?accessCode=${code}`,
    calendar_link: calendarEntryPath + code,
    reminders_link: `/reminders/${code}`,
    access_code: code,
  };
}
