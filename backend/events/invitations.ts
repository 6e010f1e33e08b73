import { escapedMarkup } from "../outbox/markup.ts";
import type { Outbox } from "../outbox/outbox.ts";
import { invitedTo, type StoredEvent } from "./event-store.ts";

/** Mails the link of an event to those whom its host invites. */
export class Invitations {
  readonly #outbox: Outbox;

  constructor(outbox: Outbox) {
    this.#outbox = outbox;
  }

  sendForNew(event: StoredEvent) {
    for (const address of invitedTo(event)) this.send(event, address);
  }

  /** Everyone hears of a new time or link; who was invited only now, of the event. */
  sendForChange(before: StoredEvent, event: StoredEvent) {
    const known = invitedTo(before);
    const changed = (["startTime", "endTime", "eventNumber", "eventPass", "enablePassword"] as const).some(
      (field) => before[field] !== event[field],
    );
    for (const address of invitedTo(event))
      if (!known.has(address)) this.send(event, address);
      else if (changed) this.send(event, address, "Changed: ");
  }

  send(event: StoredEvent, address: string, prefix = "Invitation: ") {
    const host = event.hostName ?? "";
    const message = (event.invitationMessage ?? "")
      .split(/<br\s*\/?>/)
      .map(escapedMarkup)
      .join("<br>");
    this.#outbox.send(address, {
      from: host,
      subject: `${prefix}${event.eventName ?? ""}`,
      html: [
        `<p>${escapedMarkup(host)} invites you to <b>${escapedMarkup(event.eventName ?? "")}</b></p>`,
        `<p>${escapedMarkup(whenOf(event))}</p>`,
        message && `<p>${message}</p>`,
        `<p><a href="${escapedMarkup(linkOf(event))}">Join the event</a></p>`,
        `<p>Event id: ${escapedMarkup(event.eventNumber)}`,
        event.enablePassword ? `<br>Passcode: ${escapedMarkup(event.eventPass ?? "")}</p>` : "</p>",
      ].join(""),
    });
  }
}

/** Within the page: which address that has is the reader's to know. */
const linkOf = ({ eventNumber, enablePassword, eventPass }: StoredEvent) =>
  `/home/${eventNumber}${enablePassword ? `?pwd=${encodeURIComponent(eventPass ?? "")}` : ""}`;

/** In the host's time zone, as the texts that were made when the event was saved. */
function whenOf({ clientInfo, startTime }: StoredEvent) {
  const { clientDate, clientStartTime, clientEndTime } = clientInfo ?? {};
  if (!clientDate) return new Date(startTime).toUTCString();
  return `${clientDate}, ${[clientStartTime, clientEndTime].filter(Boolean).join(" – ")}`;
}
