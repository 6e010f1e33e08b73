/*
 * Tests the calendar with a fake remote, partly by pressing buttons in the drawn AppCalendar and
 * partly on a DayEvents alone. The fake names each event after the type of the request, so the
 * list on show tells which answer it came from. Late answers are made by holding back the promise
 * of one request and resolving it after a newer request was made.
 */
import { TestBed } from "@angular/core/testing";
import { MatDialog } from "@angular/material/dialog";
import { addDays, format, startOfDay } from "date-fns";
import { Subject } from "rxjs";
import { beforeEach, expect, it, vi } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { AppCalendar } from "./app-calendar.ts";
import { DayEvents } from "./day-events.ts";

type DayRequest = Parameters<EventRemote["getCustomCalendarEvents"]>[0];

/**
 * One object serves all tests. The function event is defined below it, which works because the
 * fakes only call it when a request is made.
 */
const remote = {
  dialogClose: new Subject<"close">(),
  handleException: () => undefined,
  getCalendarDots: vi.fn((_: { month: number; year: number }) => Promise.resolve({})),
  getCustomCalendarEvents: vi.fn(({ type }: DayRequest) => Promise.resolve<EventRecord[]>([event(type)])),
};
const event = (eventName: string): EventRecord => ({ eventId: 1, eventName, isOwnEvent: 1, layout: "square" });

beforeEach(() => {
  // Forgets the counted calls but keeps the fakes' answers, so that no test sees the requests of
  // the one before.
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      { provide: EventRemote, useValue: remote },
      { provide: MatDialog, useValue: {} },
    ],
  });
});

async function openCalendar() {
  const calendar = TestBed.createComponent(AppCalendar);
  await calendar.whenStable();
  const element = calendar.nativeElement as HTMLElement;
  const press = async (name: string) => {
    const buttons = [...element.querySelectorAll("button")];
    const button = buttons.find((one) => (one.ariaLabel ?? one.textContent).trim() === name);
    if (!button) throw new Error(`No button "${name}"`);
    button.click();
    await calendar.whenStable();
  };
  return { element, press };
}

it("lists today, then the day that is picked, and creates on no day that is past", async () => {
  const { element, press } = await openCalendar();
  const today = startOfDay(new Date());
  const tomorrow = addDays(today, 1);
  expect(remote.getCustomCalendarEvents).toHaveBeenLastCalledWith({ type: "today", customVal: today.getTime() });
  expect(element.textContent).toContain("New event");

  await press("Tomorrow");
  expect(remote.getCustomCalendarEvents.mock.lastCall?.[0].customVal).toBe(tomorrow.getTime());

  await press("Previous month");
  // The subject calls its subscribers at once, so the new request can be checked without waiting.
  remote.dialogClose.next("close"); // loads all lists again
  expect(remote.getCustomCalendarEvents.mock.lastCall?.[0].customVal).toBe(tomorrow.getTime());
  const loads = remote.getCustomCalendarEvents.mock.calls.length;
  // Reckoned from tomorrow, as its month is the one shown before the press. In January, month -1
  // gives December of the year before. The day is past in any case: on January 31, tomorrow is
  // February 1 and this gives January 1.
  const first = new Date(tomorrow.getFullYear(), tomorrow.getMonth() - 1, 1);
  await press(format(first, "EEEE, MMMM d"));
  expect(remote.getCustomCalendarEvents).toHaveBeenCalledTimes(loads + 1);
  expect(remote.getCustomCalendarEvents.mock.lastCall?.[0].type).toBe("date");
  expect(element.textContent).not.toContain("New event");
});

it("drops the answer for a day that is no longer shown", async () => {
  const { element, press } = await openCalendar();
  let answerLate: (events: EventRecord[]) => void = () => undefined;
  // Only the next request gets this promise. Its function runs at once, so answerLate is ready
  // before the press.
  remote.getCustomCalendarEvents.mockReturnValueOnce(new Promise((answer) => (answerLate = answer)));
  await press("Tomorrow");
  await press("Today");
  answerLate([event("late")]);
  await expect.poll(() => element.querySelector("calendar-events")?.textContent).toContain("today");
  expect(element.textContent).not.toContain("late");
});

it("lists one day once the month is changed, even if the answer for two days comes last", async () => {
  const calendar = new DayEvents(TestBed.inject(EventRemote));
  let answerLate: (events: EventRecord[]) => void = () => undefined;
  remote.getCustomCalendarEvents.mockReturnValueOnce(new Promise((answer) => (answerLate = answer)));
  // Not awaited yet, so that the month changes while this request is still open.
  const late = calendar.load("2day");
  await calendar.showMonth({ month: 5, year: 2030 });
  answerLate([event("late")]);
  // Makes sure that the late answer has been dealt with before the list is compared.
  await late;
  expect(calendar.events).toEqual([event("date")]);
});

it("marks no days of a month whose marks didn't come", async () => {
  const calendar = new DayEvents(TestBed.inject(EventRemote));
  // A mark from before, so that an empty map proves that old marks are removed.
  calendar.dots.set(7, { myE: true, invE: false });
  remote.getCalendarDots.mockRejectedValueOnce(new Error("offline"));
  await expect(calendar.showMonth({ month: 5, year: 2030 }), "and its user hears of it").rejects.toThrow("offline");
  expect(calendar.dots.size).toBe(0);
});
