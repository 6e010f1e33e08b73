/*
 * Drives the Dashboard component against a stubbed server, mostly checking which events its lists
 * hold after answers that fail, overlap or change. The mocks in the shared stub hand out the
 * lists, and its dialogClose subject plays the part of a dialog that has just changed something.
 * Every test starts from the answers set in beforeEach, overrides what it needs and creates the
 * component through open(). Loading and rendering are asynchronous, so expectations on the page
 * poll until the text arrives.
 */
import { TestBed } from "@angular/core/testing";
import { provideRouter } from "@angular/router";
import { Subject } from "rxjs";
import { beforeEach, expect, it, vi } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { ProfileRemote } from "../../account/profile/profile-remote.ts";
import { AppState } from "../../core/app-state.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { Dashboard } from "./dashboard.ts";

/**
 * Read once, so that end times, ids and the mocked clock below all count from the same moment.
 */
const now = Date.now();
/**
 * The id is the end time, so two events with the same end would count as one. Tests that need
 * another identity override eventId.
 */
const event = (eventName: string, endTime: number): EventRecord => ({
  eventId: endTime,
  eventName,
  startTime: now - 1000,
  endTime,
  layout: "square",
});
const remote = {
  dialogClose: new Subject<"close">(),
  getevent: new Subject<"event">(),
  // A rejected request caught with this resolves to undefined, which is how DayEvents.load tells a
  // failure from an empty list.
  handleException: () => undefined,
  getOnlyMyEvents: vi.fn<() => Promise<EventRecord[]>>(),
  getInvitationEvents: vi.fn<() => Promise<EventRecord[]>>(),
  getPastEvents: vi.fn<() => Promise<EventRecord[]>>(),
  getCalendarDots: () => Promise.resolve({}),
  getCustomCalendarEvents: vi.fn(() => Promise.resolve([])),
};

beforeEach(() => {
  // Tests count calls, so the counts start at zero here. Clearing isn't relied on to undo a
  // changed answer: the three lists get their defaults again below.
  vi.clearAllMocks();
  remote.getOnlyMyEvents.mockResolvedValue([event("Stand-up", now + 60_000)]);
  remote.getInvitationEvents.mockResolvedValue([]);
  remote.getPastEvents.mockResolvedValue([]);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: EventRemote, useValue: remote },
      { provide: ProfileRemote, useValue: { getProfile: () => Promise.resolve(new Blob()) } },
      { provide: UserRemote, useValue: { loadUser: () => Promise.resolve() } },
    ],
  });
  const { email, ...names } = { email: "ana@example.com", firstName: "Ana", lastName: "Lopez" };
  TestBed.inject(AppState).CurrentUser = { id: 1, email, ...names, isEmailVerify: true, isMobileVerify: false };
});

/**
 * Creates a dashboard on the providers of beforeEach, so answers for the first load must be set
 * before this is called. The promise of shows() has to be awaited, or the test would end before
 * the text is looked for.
 */
function open() {
  const fixture = TestBed.createComponent(Dashboard);
  const shows = (text: string) => expect.poll(() => (fixture.nativeElement as HTMLElement).innerText).toContain(text);
  return { fixture, dashboard: fixture.componentInstance, shows };
}

it("offers to try again when the events could not be loaded, and keeps them when a refresh fails", async () => {
  // Just the first request fails. The second gets the default answer with Stand-up.
  remote.getOnlyMyEvents.mockRejectedValueOnce(new Error("offline"));
  const { dashboard, shows } = open();
  await shows("Your events could not be loaded");
  await dashboard.loadMyDashboardEvents();
  await shows("Stand-up");

  // This time a list is already there, so the failure must leave both the state and the event as
  // they were.
  remote.getOnlyMyEvents.mockRejectedValueOnce(new Error("offline"));
  await dashboard.loadMyDashboardEvents();
  expect(dashboard).toMatchObject({ eventState: "shown", todayEvent: [{ eventName: "Stand-up" }] });
});

it("lists an event that was created while the list was loading", async () => {
  let answer: (events: EventRecord[]) => void = () => undefined;
  // The executor runs at once, so answer is the real resolver before the component asks for its
  // list.
  remote.getOnlyMyEvents.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const { fixture, shows } = open();
  // The first request has to be under way before the dialog closes, or the two wouldn't overlap.
  await expect.poll(() => remote.getOnlyMyEvents).toHaveBeenCalled();
  remote.dialogClose.next("close");
  // The older request answers last and empty. Stand-up, from the second request, must survive it.
  answer([]);
  await shows("Stand-up");

  // After destruction a closing dialog must not load again: the count stays at 2, one for opening
  // and one for the first close.
  fixture.destroy();
  remote.dialogClose.next("close");
  expect(remote.getOnlyMyEvents).toHaveBeenCalledTimes(2);
});

it("keeps a deleted event out of a list when an earlier answer comes last", async () => {
  const { dashboard } = open();
  for (const [call, load, listed] of [
    [remote.getPastEvents, () => dashboard.getPastEvent(), () => dashboard.allPastEvent],
    [remote.getInvitationEvents, () => dashboard.getMyInvitation(), () => dashboard.myInvitations],
  ] as const) {
    // The first request stays open while a second one is answered with the default empty list.
    // Then the first delivers the deleted event, which has to be dropped as outdated.
    const early = Promise.withResolvers<EventRecord[]>();
    call.mockReturnValueOnce(early.promise);
    const loading = load();
    await load();
    early.resolve([event("Deleted", now - 1)]);
    await loading;
    expect(listed()).toEqual([]);
  }
});

it("takes ended events out at once, and asks which go on longer, and for new lists on a new day", async () => {
  const { dashboard, shows } = open();
  await shows("Stand-up");
  // Another id under the same name with a later end, so that the new answer can be told from the
  // old card.
  remote.getOnlyMyEvents.mockResolvedValue([{ ...event("Stand-up", now + 900_000), eventId: 7 }]);
  // One millisecond past the end of Stand-up, as an event still counts as running at its exact
  // end.
  vi.spyOn(Date, "now").mockReturnValue(now + 60_001);
  dashboard.removeExpiredDashboardCards();
  // Checked without waiting: the card goes before the new answer is there.
  expect(dashboard.todayEvent).toEqual([]);
  await expect.poll(() => dashboard.todayEvent).toMatchObject([{ eventId: 7 }]);
  // Event 7 runs until now + 900_000, so nothing has ended and no third request may follow.
  dashboard.removeExpiredDashboardCards();
  expect(remote.getOnlyMyEvents).toHaveBeenCalledTimes(2);
  // 24 hours on, which makes it another day and brings the third request.
  vi.spyOn(Date, "now").mockReturnValue(now + 86_400_000);
  dashboard.removeExpiredDashboardCards();
  // Gives the real clock back to the tests that follow. The calls counted by the vi.fn mocks have
  // to outlast this, as they are read next.
  vi.restoreAllMocks();
  expect(remote.getOnlyMyEvents).toHaveBeenCalledTimes(3);
});

it("shows a webinar as its host has changed it, whichever list comes first", async () => {
  const { dashboard, shows } = open();
  await shows("Stand-up");
  const names = () => dashboard.todayEvent.map(({ eventName }) => eventName);
  // The access code together with the webinar mode is what isRegisteredWebinar looks for, so this
  // invitation also stands among the user's own events.
  const webinar = {
    ...event("Cells", now + 90_000),
    eventId: 8,
    attendeeAccessCode: "code",
    isWebinarMode: 1,
  } as const;
  remote.getInvitationEvents.mockResolvedValue([webinar]);
  await dashboard.getMyInvitation();
  // A registered webinar is put in front of today's events, although this one ends later than
  // Stand-up.
  expect(names()).toEqual(["Cells", "Stand-up"]);
  remote.getInvitationEvents.mockResolvedValue([{ ...webinar, eventName: "Cells and genes" }]);
  await dashboard.loadMyDashboardEvents();
  await dashboard.getMyInvitation();
  expect(names()).toEqual(["Cells and genes", "Stand-up"]);
  // Once the invitation is gone, its webinar has to leave today's list as well.
  remote.getInvitationEvents.mockResolvedValue([]);
  await dashboard.getMyInvitation();
  expect(names()).toEqual(["Stand-up"]);
});

it("brings an event into sight that was created here for today, also behind many others", async () => {
  // The ends lie a millisecond apart, which gives the 30 events different ids.
  const many = Array.from({ length: 30 }, (_, index) => event(`Talk ${String(index)}`, now + 60_000 + index));
  remote.getOnlyMyEvents.mockResolvedValue(many);
  const { dashboard, fixture, shows } = open();
  await shows("Talk 0");
  // Without a mock implementation the spy still scrolls, and it records the elements it was called
  // on.
  const shown = vi.spyOn(Element.prototype, "scrollIntoView");
  remote.dialogClose.next("close");
  await dashboard.loadMyDashboardEvents();
  // This event arrives with an ordinary load and no closing dialog, so it may be listed but not
  // scrolled to.
  remote.getOnlyMyEvents.mockResolvedValue([event("Made elsewhere", now + 50_000), ...many]);
  await dashboard.loadMyDashboardEvents();
  await shows("Made elsewhere");
  remote.getOnlyMyEvents.mockResolvedValue([...many, event("Evening", now + 90_000)]);
  remote.dialogClose.next("close");
  // The contexts are the cards that were scrolled to, so their joined text tells which events were
  // brought into sight.
  const texts = () => shown.mock.contexts.map((card) => (card as HTMLElement).innerText).join();
  await expect.poll(texts).toContain("Evening");
  expect(texts()).not.toContain("Made elsewhere");
  fixture.destroy();
});

// Components created in one page share history.state, so a second dashboard finds what a reloaded
// one would.
it("opens where one was before a reload", () => {
  open().dashboard.showTutorial();
  const { dashboard } = open();
  expect(dashboard.clickedTab).toBe("tutorial");
  dashboard.showDashboard();
  expect(open().dashboard.clickedTab).toBe("dashboard");
});
