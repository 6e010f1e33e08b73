import { DestroyRef, inject } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { CalendarRange, PastEvent } from "../../../protocol/rest/event-list-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { beginningOf, dayOf } from "../../core/dates/days.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { lifeOf } from "../cards/event-times.ts";
import { DayEvents, type ListState } from "./day-events.ts";
import {
  isRegisteredWebinar,
  mergeInvitationAccessCodes,
  mergeRegisteredWebinars,
  splitEvents,
} from "./event-lists.ts";
import type { MonthOfYear } from "./month.ts";

const refreshEvery = 600_000;
const expiryEvery = 60_000;

/** The lists of events on the dashboard. Loads them anew when they may have changed. */
export abstract class DashboardLists {
  readonly appstate = inject(AppState);
  readonly #eventRemote = inject(EventRemote);
  readonly #userRemote = inject(UserRemote);

  isRefreshing = false;
  todayEvent: EventRecord[] = [];
  upcomingEvent: EventRecord[] = [];
  newestEvent: EventRecord["eventId"];
  eventState: ListState = "loading";
  myInvitations: EventRecord[] = [];
  todaysInvitations: EventRecord[] = [];
  registeredWebinarEvents: EventRecord[] = [];
  invitationState: ListState = "loading";
  /** Latest first. */
  allPastEvent: PastEvent[] = [];
  pastState: ListState = "loading";
  readonly calendar = new DayEvents(this.#eventRemote);
  calendarEvent: EventRecord[] = [];

  #ownEvents: EventRecord[] = [];
  #lookingAgain: Promise<unknown> | null = null;
  /** Why the user's own events last couldn't be loaded. */
  #failure: Error | null = null;
  #myDashboardEventsRequest: Promise<void> | null = null;
  /** The newest requests for these lists. An earlier one may be answered later. */
  #invitationsAsked: Promise<unknown> | null = null;
  #pastAsked: Promise<unknown> | null = null;
  /** The day on which the lists were loaded, as they say "today". */
  #day = dayOf(clock.now()).getTime();
  /** Whether a form has just closed, so that a new event is scrolled to. */
  #expectsNewEvent = false;

  constructor() {
    this.#eventRemote.dialogClose.pipe(takeUntilDestroyed()).subscribe(() => {
      this.#expectsNewEvent = true;
      this.#loadAnew();
    });
    this.appstate.zoneChange.pipe(takeUntilDestroyed()).subscribe(() => this.#loadAnew());
    this.#eventRemote.getevent.pipe(takeUntilDestroyed()).subscribe(() => void this.getPastEvent());
    const timers = [
      setInterval(() => void this.loadRealTimeEvents(), refreshEvery),
      setInterval(() => this.removeExpiredDashboardCards(), expiryEvery),
    ];
    inject(DestroyRef).onDestroy(() => timers.forEach(clearInterval));
  }

  /** Shows an event that the user has just made. */
  protected abstract bringIntoSight(event: EventRecord): void;

  updateDashboard() {
    return Promise.all([
      this.loadMyDashboardEvents(),
      this.getMyInvitation(),
      this.getPastEvent(),
      this.loadCalendarEvent(this.calendar.range),
    ]);
  }

  /** Loads the lists and the user again, as both are changed on phones and in other windows, too. */
  lookAgain() {
    if (document.hidden) return;
    this.#lookingAgain ??= Promise.all([
      this.updateDashboard(),
      this.#userRemote.loadUser().catch(this.#eventRemote.handleException),
    ]).finally(() => (this.#lookingAgain = null));
  }

  /** Loads everything for whoever presses the button, and fails if that does. */
  async refresh() {
    await this.loadRealTimeEvents();
    if (this.#failure) throw this.#failure;
  }

  async loadRealTimeEvents() {
    this.isRefreshing = true;
    await this.updateDashboard();
    this.isRefreshing = false;
  }

  /** Loads the lists. Calls at the same time share one request. */
  loadMyDashboardEvents() {
    return (this.#myDashboardEventsRequest ??= this.#loadEvents().finally(
      () => (this.#myDashboardEventsRequest = null),
    ));
  }

  async getMyInvitation() {
    const asked = this.#eventRemote.getInvitationEvents().catch(this.#eventRemote.handleException);
    this.#invitationsAsked = asked;
    const invitations = await asked;
    if (this.#invitationsAsked !== asked) return;
    if (invitations) {
      this.registeredWebinarEvents = invitations.filter(isRegisteredWebinar);
      this.myInvitations = invitations.filter((event) => !isRegisteredWebinar(event));
      this.todaysInvitations = splitEvents(this.myInvitations, clock.now()).today;
      this.#showEvents();
      this.calendarEvent = mergeInvitationAccessCodes(this.calendarEvent, this.myInvitations);
    }
    if (invitations || this.invitationState === "loading") this.invitationState = invitations ? "shown" : "failed";
  }

  async getPastEvent() {
    const asked = this.#eventRemote.getPastEvents().catch(this.#eventRemote.handleException);
    this.#pastAsked = asked;
    const past = await asked;
    if (this.#pastAsked !== asked) return;
    if (past) this.allPastEvent = past;
    if (past || this.pastState === "loading") this.pastState = past ? "shown" : "failed";
  }

  async loadCalendarEvent(range: CalendarRange) {
    await this.calendar.load(range);
    this.#showCalendar();
  }

  async pickDay(day: Date) {
    await this.calendar.pick(day);
    this.#showCalendar();
  }

  async showMonth(month: MonthOfYear) {
    await this.calendar.showMonth(month);
    this.#showCalendar();
  }

  /**
   * Removes ended events from today's lists. New lists are loaded if one may go on, or on a new day, as after a night
   * with the lid closed.
   */
  removeExpiredDashboardCards() {
    const now = clock.now();
    const isOn = (event: EventRecord) => lifeOf(event, now) !== "over";
    const isNewDay = dayOf(now).getTime() !== this.#day;
    if (isNewDay || ![...this.todayEvent, ...this.todaysInvitations].every(isOn)) void this.loadRealTimeEvents();
    this.todayEvent = this.todayEvent.filter(isOn);
    this.todaysInvitations = this.todaysInvitations.filter(isOn);
  }

  #loadAnew() {
    // After a running request, as that may have left before the change.
    void this.#myDashboardEventsRequest?.then(() => this.loadMyDashboardEvents());
    void this.updateDashboard();
  }

  async #loadEvents() {
    // Only once, as events that come later were made elsewhere.
    const isNewExpected = this.#expectsNewEvent;
    this.#expectsNewEvent = false;
    const events = await this.#eventRemote.getOnlyMyEvents(beginningOf(dayOf(clock.now()))).catch((error: Error) => {
      this.#failure = error;
      this.#eventRemote.handleException(error);
    });
    if (events) {
      this.#failure = null;
      const known = new Set(this.#ownEvents.map(({ eventId }) => eventId));
      const created = events.find(({ eventId }) => !known.has(eventId));
      if (created && (isNewExpected || this.#expectsNewEvent)) {
        this.#expectsNewEvent = false;
        this.newestEvent = created.eventId;
        this.bringIntoSight(created);
      }
      this.#day = dayOf(clock.now()).getTime();
      this.#ownEvents = events;
      this.#showEvents();
    }
    if (events || this.eventState === "loading") this.eventState = events ? "shown" : "failed";
  }

  #showCalendar() {
    this.calendarEvent = mergeInvitationAccessCodes(this.calendar.events, this.myInvitations);
  }

  /** Shows own events and webinars, which load one after the other. Each time both lists are made again. */
  #showEvents() {
    const now = clock.now();
    const lists = mergeRegisteredWebinars(splitEvents(this.#ownEvents, now), this.registeredWebinarEvents, now);
    this.todayEvent = lists.today;
    this.upcomingEvent = lists.upcoming;
  }
}
