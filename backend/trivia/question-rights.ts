/*
 * Turns an event number or a question id into the stored event, provided that the caller may work
 * with its questions. Each way in ends in `#hosted`, where `ledEvent` decides from the event, the
 * caller and the running events. Callers use the returned event for what they do next, so looking
 * it up and checking rights can't come apart.
 */
import type { UserRecord } from "../../protocol/user-record.ts";
import { ledEvent } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import { triviaHost } from "../room/member.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { QuestionStore } from "./question-store.ts";

/** Who may see questions with their right answers: the event's owner, and whoever hosts its trivia now. */
export class QuestionRights {
  readonly #events: EventStore;
  readonly #questions: QuestionStore;
  readonly #runningEvents: RunningEvents;

  constructor(events: EventStore, questions: QuestionStore, runningEvents: RunningEvents) {
    this.#events = events;
    this.#questions = questions;
    this.#runningEvents = runningEvents;
  }

  eventByNumber(eventNumber: string, caller: UserRecord) {
    return this.#hosted(this.#events.eventByNumber(eventNumber), caller);
  }

  /** The event to which all these questions belong; null without any questions. */
  eventOfAll(questions: readonly { eventId: string }[], caller: UserRecord) {
    // The set drops repeats: numbers "12", "12" leave one event and no others, while "12", "15"
    // leave "15" over and are refused.
    const [eventId, ...others] = new Set(questions.map((question) => question.eventId));
    if (others.length) throw new Refusal("Import questions for one event at a time");
    // Null means that no rights were checked, as there was no event to check. Callers must handle
    // it before they touch a store.
    return eventId === undefined ? null : this.eventByNumber(eventId, caller);
  }

  eventOfQuestion(questionId: string, caller: UserRecord) {
    const eventId = this.#questions.eventOf(questionId);
    // Thrown for any id that isn't stored, before rights come into it.
    if (eventId === null) throw new Refusal("This question was deleted", 404);
    return this.#hosted(this.#events.eventById(eventId), caller);
  }

  /**
   * The event may be null when nothing was found; that case is left to `ledEvent`, so both lookups
   * treat it alike.
   */
  #hosted(event: StoredEvent | null, caller: UserRecord) {
    return ledEvent(event, caller, triviaHost, this.#runningEvents);
  }
}
