import type { EventRecord } from "../../../protocol/event-record.ts";
import type { EventRemote } from "./event-remote.ts";
import { isPassing } from "./remote.ts";

/** Makes one event once. After a lost answer it looks for what was made, and changes that. Each form has its own. */
export class EventMaking {
  readonly #remote: EventRemote;
  /** Sent to be made, without an answer: it may be there. */
  #unanswered: { event: EventRecord; sentAt: number } | null = null;

  constructor(remote: EventRemote) {
    this.#remote = remote;
  }

  /** Whether another event has this number. */
  async isTaken(eventNumber: string) {
    return (await this.#remote.verifyCustomEventId(eventNumber)) && (await this.made())?.eventNumber !== eventNumber;
  }

  /** What an earlier try has made. */
  async made() {
    const former = this.#unanswered?.event;
    if (!former) return null;
    const found = await this.#remote.getEventByEventNumber(former.eventNumber ?? "").catch((error: unknown) => {
      if (isPassing(error)) throw error;
      return null;
    });
    return found?.eventPass === former.eventPass && found?.startTime === former.startTime ? found : null;
  }

  async store(event: EventRecord, img: string | null = null): Promise<EventRecord> {
    const { eventId } = (await this.made()) ?? {};
    if (eventId === undefined) {
      this.#unanswered = { event, sentAt: Date.now() };
      return this.#settled(this.#remote.createMyEvent(event, img));
    }
    const change = { ...event, ...this.#timesKept(event), eventId };
    const { event: changed } = await this.#remote.updateMyEventById(change, false, img);
    this.#unanswered = null;
    return changed;
  }

  async #settled(answer: Promise<EventRecord>) {
    try {
      const event = await answer;
      this.#unanswered = null;
      return event;
    } catch (error) {
      if (!isPassing(error)) this.#unanswered = null;
      throw error;
    }
  }

  /** A start that only went with the clock since the first try: those who are invited needn't hear of it. */
  #timesKept({ startTime }: EventRecord) {
    if (!this.#unanswered) return {};
    const { event, sentAt } = this.#unanswered;
    const moved = (startTime ?? 0) - (event.startTime ?? 0);
    if (moved < 0 || moved > Date.now() - sentAt) return {};
    const { endTime, clientInfo } = event;
    return { startTime: event.startTime, endTime, clientInfo };
  }
}
