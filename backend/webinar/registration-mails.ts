import type { StoredEvent } from "../events/event-store.ts";
import { whenOf } from "../events/invitations.ts";
import { escapedMarkup } from "../outbox/markup.ts";
import type { Outbox } from "../outbox/outbox.ts";
import { inParts } from "../in-parts.ts";
import type { Registration } from "./registrations.ts";

/** What people who registered for a webinar hear of it. */
export class RegistrationMails {
  readonly #outbox: Outbox;

  constructor(outbox: Outbox) {
    this.#outbox = outbox;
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

  #send(event: StoredEvent, registrations: readonly Registration[], isAwaited: boolean) {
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
