import type { EventRecord } from "../../../protocol/event-record.ts";
import type { EventRemote } from "./event-remote.ts";
import { isPassing } from "./remote.ts";

/** Makes one event, once. After a lost answer it looks for what was made, and changes that. Each form has its own. */
export class EventMaking {
  readonly #remote: EventRemote;
  readonly #source: number | undefined;
  /** What was sent without getting an answer, so that it may have been made. With its id, once it was found. */
  #unanswered: { event: EventRecord; sentAt: number; eventId?: number | undefined } | null = null;

  /** `source`: the event that is held again. The platform copies what was written for it, such as its questions. */
  constructor(remote: EventRemote, source?: number) {
    this.#remote = remote;
    this.#source = source;
  }

  /** Whether another event has this number. */
  async isTaken(eventNumber: string) {
    return (await this.#remote.verifyCustomEventId(eventNumber)) && (await this.made())?.eventNumber !== eventNumber;
  }

  /** The event that an earlier try has made. */
  async made() {
    const unanswered = this.#unanswered;
    if (!unanswered) return null;
    const { event: former, eventId } = unanswered;
    if (eventId !== undefined) return this.#remote.getMyEventsById(eventId); // its number may be another one by now
    const found = await this.#remote.getEventByEventNumber(former.eventNumber ?? "").catch((error: unknown) => {
      if (isPassing(error)) throw error;
      return null;
    });
    if (found?.eventPass !== former.eventPass || found?.startTime !== former.startTime) return null;
    unanswered.eventId = found?.eventId;
    return found;
  }

  async store(event: EventRecord, img: string | null = null): Promise<EventRecord> {
    const { eventId } = (await this.made()) ?? {};
    if (eventId === undefined) {
      this.#unanswered = { event, sentAt: Date.now() };
      const source = this.#source === undefined ? {} : { eventId: this.#source };
      return this.#settled(this.#remote.createMyEvent({ ...event, ...source }, img));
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

  /** The first try's times, if they only moved with the clock since then: invited people needn't be told. */
  #timesKept(event: EventRecord) {
    if (!this.#unanswered) return {};
    const { event: former, sentAt } = this.#unanswered;
    const movedOf = (name: "startTime" | "endTime") => (event[name] ?? 0) - (former[name] ?? 0);
    const moved = movedOf("startTime");
    if (moved < 0 || moved > Date.now() - sentAt || ![0, moved].includes(movedOf("endTime"))) return {};
    const { startTime, endTime, clientInfo } = former;
    return { startTime, endTime, clientInfo };
  }
}
