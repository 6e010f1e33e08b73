import { addDays, format } from "date-fns";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { CalendarRange } from "../../../protocol/rest/event-list-calls.ts";
import { clock } from "../../core/dates/clock.ts";
import { beginningOf, dayOf } from "../../core/dates/days.ts";
import type { EventRemote } from "../../core/rest/event-remote.ts";
import { dayOfRange, type DayMarks, marksByDay, type MonthOfYear, monthOf } from "./month.ts";

export type ListState = "loading" | "shown" | "failed";

/** The events of a calendar's day or range, and the marks of the month around it. */
export class DayEvents {
  readonly #eventRemote: EventRemote;
  /** The newest request for a list. */
  #asked: Promise<unknown> | null = null;

  range: CalendarRange = "today";
  selectedDate = dayOf(clock.now());
  shown: MonthOfYear = monthOf(this.selectedDate);
  dots = new Map<number, DayMarks>();
  events: EventRecord[] = [];
  state: ListState = "loading";

  constructor(eventRemote: EventRemote) {
    this.#eventRemote = eventRemote;
  }

  get heading() {
    const day = this.selectedDate;
    return this.range === "2day"
      ? `${format(day, "EEEE")} and ${format(addDays(day, 1), "EEEE")}`
      : format(day, "EEEE, MMMM d");
  }

  /** Loads a range. "date" keeps the chosen day and month. */
  async load(range: CalendarRange) {
    if (range !== this.range) this.state = "loading";
    this.range = range;
    if (range !== "date") {
      this.selectedDate = dayOfRange(range, dayOf(clock.now()));
      this.#turnTo(monthOf(this.selectedDate));
    }
    const asked = this.#eventRemote
      .getCustomCalendarEvents({ type: range, customVal: beginningOf(this.selectedDate) })
      .catch(this.#eventRemote.handleException);
    this.#asked = asked;
    const marks = this.loadDots(this.shown).catch(this.#eventRemote.handleException);
    const [events] = await Promise.all([asked, marks]);
    if (this.#asked !== asked) return; // a newer request is under way
    if (events) this.events = events;
    if (events || this.state === "loading") this.state = events ? "shown" : "failed";
  }

  pick(day: Date) {
    this.selectedDate = day;
    this.state = "loading";
    return this.load("date");
  }

  /** Shows another month, without choosing a day: the list stays, and loading again doesn't lead back. */
  showMonth(shown: MonthOfYear) {
    const listsMore = this.range === "2day";
    this.range = "date";
    this.#turnTo(shown);
    return listsMore ? this.pick(this.selectedDate) : this.loadDots(shown);
  }

  async loadDots(shown: MonthOfYear) {
    const dots = await this.#eventRemote.getCalendarDots(shown);
    if (this.shown === shown) this.dots = marksByDay(dots);
  }

  /** Changes the month, without the marks of the one before. */
  #turnTo(shown: MonthOfYear) {
    if (shown.month !== this.shown.month || shown.year !== this.shown.year) this.dots = new Map();
    this.shown = shown;
  }
}
