import { inject, Injectable } from "@angular/core";
import { format, isSameDay, startOfDay } from "date-fns";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventKind } from "../../../protocol/enumerations.ts";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { dayOf } from "../../core/dates/days.ts";
import { datePattern, formatInstant, instantIn, timePattern } from "../../core/dates/format.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { clientInfoOf, type EventTimes, hour, isLive, minute, reasonAgainst, secondIfBefore } from "./event-times.ts";
import { dateAt, getTimeString, normalizeTimeInput } from "./time-text.ts";

/**
 * The event's start and end by the clocks of the host's zone. Dates stand for calendar days: only their day, month and
 * year on this device count.
 */
@Injectable()
export class EventDates {
  readonly #draft = inject(EventDraft);
  readonly #toast = inject(ToastService);
  readonly #controls = inject(EventForm).controls;
  readonly userPreference = this.#loadPreference();

  readonly minDate = this.#dayOf(clock.now());
  todayDate = this.#calendarPickedDay() ?? this.minDate;
  endDate = this.todayDate;
  startTimeInputValue = "";
  endTimeInputValue = "";
  /** Whether the typed text isn't a day or time. It stays, and is marked. */
  readonly #isNoDay = { start: false, end: false };
  readonly #isNoTime = { startime: false, endtime: false };
  #isEndDayChosen = false;

  constructor() {
    this.applyDefaultTimes();
  }

  get timePlaceholder() {
    return this.#has24Hours ? "00:00" : "hh:mm AM";
  }

  /** Proposes times for a new event: now, or on the chosen day, for two hours. */
  applyDefaultTimes() {
    this.#controls.startime.setValue(this.#timeOf(clock.now()));
    const end = this.getPreferredDateTime(this.todayDate, this.#controls.startime.value) + 2 * hour;
    this.endDate = this.#dayOf(end);
    this.#controls.endtime.setValue(this.#timeOf(end));
    this.syncTimesFromForm();
  }

  /** Sets the end by the event's length. */
  lastFor(minutes: number) {
    const { startime, endtime } = this.#controls;
    const end = this.getPreferredDateTime(this.todayDate, startime.value) + minutes * minute;
    this.endDate = this.#dayOf(end);
    endtime.reset(this.#timeOf(end));
    this.syncTimesFromForm();
  }

  /** Writes the chosen times into the text fields, by the user's clock. */
  syncTimesFromForm() {
    const { startime, endtime } = this.#controls;
    if (!this.#isNoTime.startime) this.startTimeInputValue = this.formatTimeInput(startime.value);
    if (!this.#isNoTime.endtime) this.endTimeInputValue = this.formatTimeInput(endtime.value);
  }

  formatTimeInput(value: string | null) {
    const time = normalizeTimeInput(value ?? "");
    return time ? format(dateAt(time), timePattern(this.userPreference)) : "";
  }

  onStartTimeInputCommit = () => this.commitTimeInput(this.startTimeInputValue, "startime");
  onEndTimeInputCommit = () => this.commitTimeInput(this.endTimeInputValue, "endtime");

  commitTimeInput(text: string, which: "startime" | "endtime") {
    const time = normalizeTimeInput(text);
    this.#isNoTime[which] = !time;
    if (time && which === "startime") this.#setStart(time);
    else if (time) this.#setEnd(time);
    else this.#warn(this.#noTime);
    this.syncTimesFromForm();
    return time !== null;
  }

  /** Reads both text fields. If one is wrong, neither counts. */
  commitTimeInputs() {
    const start = normalizeTimeInput(this.startTimeInputValue);
    const end = normalizeTimeInput(this.endTimeInputValue);
    Object.assign(this.#isNoTime, { startime: !start, endtime: !end });
    if (start && end) {
      this.#setEnd(end);
      this.#setStart(start);
    } else this.#warn("Please enter a valid time.");
    this.syncTimesFromForm();
    return !!start && !!end;
  }

  onStartTimeChange = (picked: Date) => this.commitTimeInput(getTimeString(picked), "startime");
  onEndTimeChange = (picked: Date) => this.commitTimeInput(getTimeString(picked), "endtime");

  /** `day` is null when the typed text isn't one. */
  onStartDateChange(day: Date | null) {
    this.#isNoDay.start = !day;
    if (!day) return;
    this.#controls.startime.markAsDirty();
    this.#moveStart(day, this.#controls.startime.value);
  }

  onEndDateChange(day: Date | null) {
    this.#isNoDay.end = !day;
    if (!day) return;
    this.#controls.endtime.markAsDirty();
    this.#isEndDayChosen = true;
    this.endDate = day;
  }

  /** What is wrong with each field, and what to do; or empty. */
  get startDayError() {
    if (this.#isNoDay.start) return this.#noDay;
    return this.#isChangedAhead && this.todayDate < this.minDate ? "This day has passed. Choose a later one" : "";
  }

  get startError() {
    if (this.#isNoTime.startime) return this.#noTime;
    const { startTime } = this.#enteredTimes(clock.now());
    const hasPassed = reasonAgainst({ startTime, endTime: Infinity }, clock.now(), false) !== null;
    return this.#isChangedAhead && hasPassed && !this.startDayError ? "This time has passed. Choose a later one" : "";
  }

  get endDayError() {
    if (this.#isNoDay.end) return this.#noDay;
    const isBefore = this.endDate < this.todayDate && !isSameDay(this.endDate, this.todayDate);
    return isBefore ? `End on ${this.#dayText(this.todayDate)} or later` : "";
  }

  get endError() {
    if (this.#isNoTime.endtime) return this.#noTime;
    if (this.endDayError) return "";
    const { startTime, endTime } = this.#enteredTimes(clock.now());
    return endTime > startTime ? "" : `End after ${this.formatTimeInput(this.#controls.startime.value)}`;
  }

  /** When the host's zone shows this time on a calendar day. */
  getPreferredDateTime(day: Date, time: string | null) {
    return instantIn(this.userPreference.timeZone, day, time ?? "00:00");
  }

  /** The times to store. Null when no event can have them, with the reason shown. */
  checkedTimes(): EventTimes | null {
    if (!this.commitTimeInputs()) return null;
    if (this.#isNoDay.start || this.#isNoDay.end) {
      this.#warn(this.#noDay);
      return null;
    }
    const now = clock.now();
    this.#keepProposedStart(now);
    const times = this.#draft.kind === EventKind.Rapid ? this.#rapidTimes(now) : this.#enteredTimes(now);
    const reason = reasonAgainst(times, now, this.isEditingLiveEvent(now));
    if (reason) this.#warn(reason);
    return reason ? null : times;
  }

  isEditingLiveEvent(now: number) {
    const { startTime, endTime } = this.#draft.myEditEventData ?? {};
    return this.#draft.mode === "edit" && !!startTime && !!endTime && isLive({ startTime, endTime }, now);
  }

  fill({ startTime, endTime }: EventRecord) {
    if (this.#draft.mode === "reschedule" || !startTime || !endTime) return;
    this.todayDate = this.#dayOf(startTime);
    this.endDate = this.#dayOf(endTime);
    this.#controls.startime.setValue(this.#timeOf(startTime));
    this.#controls.endtime.setValue(this.#timeOf(endTime));
    this.syncTimesFromForm();
  }

  /** The times that were changed. Others are left out, as another window may have moved the event since. */
  fields(times: EventTimes): Partial<EventRecord> {
    const stored = this.#draft.mode === "edit" ? this.#draft.myEditEventData : null;
    const isKept = (name: keyof EventTimes) =>
      Math.floor(times[name] / minute) === Math.floor((stored?.[name] ?? 0) / minute);
    if (isKept("startTime") && isKept("endTime")) return {};
    return {
      ...times,
      eventDate: String(this.todayDate),
      clientInfo: clientInfoOf(times, this.userPreference.timeZone),
    };
  }

  get #noDay() {
    return `There is no such day. Enter one such as ${this.#dayText(this.minDate)}`;
  }

  get #noTime() {
    return `Enter a time such as ${this.#has24Hours ? "14:30" : "02:30 PM"}`;
  }

  #dayText(day: Date) {
    return format(day, datePattern(this.userPreference));
  }

  /** Whether the start was changed. That of a running event can't be. */
  get #isChangedAhead() {
    return this.#controls.startime.dirty && !this.isEditingLiveEvent(clock.now());
  }

  /** The times of a rapid event, which has no fields for them: it starts now, or as it was planned. */
  #rapidTimes(now: number): EventTimes {
    const { startTime, endTime } = this.#draft.myEditEventData ?? {};
    if (this.#draft.mode === "edit" && startTime && endTime) return { startTime, endTime };
    const start = now - (now % minute);
    return { startTime: start, endTime: start + 2 * hour };
  }

  #enteredTimes(now: number): EventTimes {
    const { startime, endtime } = this.#controls;
    const { timeZone } = this.userPreference;
    const start = this.getPreferredDateTime(this.todayDate, startime.value);
    const startTime = secondIfBefore(start, now - 2 * minute, timeZone);
    const end = this.getPreferredDateTime(this.endDate, endtime.value);
    return { startTime, endTime: secondIfBefore(end, startTime, timeZone) };
  }

  #loadPreference() {
    const appState = inject(AppState);
    appState.loadUserPreferenceFromLocal();
    return appState.normalizeUserPreference(appState.UserPreference);
  }

  /** The day that was clicked in a calendar, unless it has passed. */
  #calendarPickedDay() {
    const picked = new Date(this.#draft.data.todayDate ?? NaN);
    return this.#draft.mode === "new" && picked >= this.minDate ? startOfDay(picked) : null;
  }

  /** Moves a proposed start to now, if the form took a while to fill in. */
  #keepProposedStart(now: number) {
    const { startime } = this.#controls;
    if (this.#draft.mode === "edit" || startime.dirty) return;
    if (this.getPreferredDateTime(this.todayDate, startime.value) < now)
      this.#moveStart(this.#dayOf(now), this.#timeOf(now));
  }

  /** Moves the start. The event keeps its length until the host chooses an end. */
  #moveStart(day: Date, time: string | null) {
    const { startime, endtime } = this.#controls;
    const { startTime, endTime } = this.#enteredTimes(0);
    this.todayDate = day;
    startime.setValue(time);
    if (endtime.pristine) {
      const end = this.getPreferredDateTime(day, time) + endTime - startTime;
      this.endDate = this.#dayOf(end);
      endtime.setValue(this.#timeOf(end));
    }
    this.#keepDaysInOrder();
    this.syncTimesFromForm();
  }

  /** Moves the end's day after the start's. A day that the host chose stays, and is marked if it is wrong. */
  #keepDaysInOrder() {
    if (this.#isEndDayChosen) return;
    if (this.endDate < this.todayDate && !isSameDay(this.endDate, this.todayDate)) this.endDate = this.todayDate;
  }

  #dayOf(instant: number) {
    return dayOf(instant, this.userPreference.timeZone);
  }

  #timeOf(instant: number) {
    return formatInstant(instant, "HH:mm", this.userPreference.timeZone);
  }

  get #has24Hours() {
    return timePattern(this.userPreference) === "HH:mm";
  }

  #setStart(time: string) {
    const { startime } = this.#controls;
    if (startime.value === time) return;
    startime.markAsDirty();
    this.#moveStart(this.todayDate, time);
  }

  #setEnd(time: string) {
    const { endtime } = this.#controls;
    if (endtime.value === time) return;
    endtime.markAsDirty();
    endtime.setValue(time);
  }

  #warn(text: string) {
    this.#toast.toast(text, ToastKind.Warning, 5000);
  }
}
