import type { Accounts } from "../accounts/accounts.ts";
import type { StoredEvent } from "../events/event-store.ts";
import { whenOf } from "../events/invitations.ts";
import { escapedMarkup } from "../outbox/markup.ts";
import type { Outbox } from "../outbox/outbox.ts";
import { inParts } from "../in-parts.ts";
import type { Registration } from "./registrations.ts";

/** What people who registered for a webinar hear of it. */
export class RegistrationMails {
  readonly #outbox: Outbox;
  readonly #accounts: Accounts;

  constructor(outbox: Outbox, accounts: Accounts) {
    this.#outbox = outbox;
    this.#accounts = accounts;
  }

  /** The code that opens the room, for somebody who looks for it now. */
  confirm(event: StoredEvent, registration: Registration) {
    this.#send(event, [registration], true);
  }

  /** The same to those whom their host has registered. */
  async confirmAll(event: StoredEvent, registrations: readonly Registration[]) {
    for await (const some of inParts(registrations)) this.#send(event, some, false);
  }

  reject(event: StoredEvent, { email }: Registration, reason: string) {
    if (!this.#accounts.isProved(event.userId)) return;
    this.#outbox.send(email, {
      from: event.hostName ?? "",
      subject: `Your registration: ${event.eventName ?? ""}`,
      html: [
        `<p>${escapedMarkup(event.hostName ?? "The host")} could not accept your registration for `,
        `<b>${escapedMarkup(event.eventName ?? "")}</b>.</p>`,
        reason && `<p>${escapedMarkup(reason)}</p>`,
      ].join(""),
      about: aboutOf(event),
    });
  }

  /** Strangers get nothing in the name of a host whose address isn't proved: their code stands on the screen. */
  #send(event: StoredEvent, registrations: readonly Registration[], isAwaited: boolean) {
    if (!this.#accounts.isProved(event.userId)) return;
    const name = escapedMarkup(event.eventName ?? "");
    this.#outbox.send(
      registrations.map(({ email, accessCode, presenterCode }) => ({
        address: email,
        values: { accessCode: presenterCode ?? accessCode },
      })),
      {
        from: event.hostName ?? "",
        subject: `You are registered: ${event.eventName ?? ""}`,
        html: [
          `<p>You are registered for <b>${name}</b></p>`,
          `<p>${escapedMarkup(whenOf(event))}</p>`,
          `<p><a href="/home/${escapedMarkup(event.eventNumber)}?accessCode={accessCode}">Join the webinar</a></p>`,
          `<p>Your access code: <b>{accessCode}</b><br>It lets in one person: keep it to yourself.</p>`,
        ].join(""),
        isAwaited,
        about: aboutOf(event),
      },
    );
  }
}

const aboutOf = ({ eventId }: StoredEvent) => `webinar ${String(eventId)}`;
