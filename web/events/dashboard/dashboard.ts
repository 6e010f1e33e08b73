import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  type OnInit,
} from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { CalendarRange, EventSearchHit, PastEvent } from "../../../protocol/rest/event-list-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { beginningOf, dayOf } from "../../core/dates/days.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { Logo } from "../../core/look/logo.ts";
import { Losses } from "../../core/losses.ts";
import { wasUpdated } from "../../core/navigation/was-updated.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { EventActions } from "../cards/event-actions.ts";
import { lifeOf } from "../cards/event-times.ts";
import { InvitationEventsComponent } from "../cards/invitation-events.ts";
import { PastEvents } from "../cards/past-events.ts";
import { TodayEvents } from "../cards/today-events.ts";
import { UpcomingEventsComponent } from "../cards/upcoming-events.ts";
import { openKindChooser } from "../create/open-kind-chooser.ts";
import { DemoJoin } from "../join/demo-join.ts";
import { RecordingsPage } from "../../recording/recordings-page.ts";
import { BillingPlans } from "../../account/billing/billing-plans.ts";
import { TutorialCard } from "../../public/support/tutorial-card.ts";
import { Named } from "../../core/look/named.ts";
import { firstPublicTab, PublicWatchPartyGridComponent } from "../public/public-events.ts";
import { AccountMenu } from "./account-menu.ts";
import { CalendarEvents } from "./calendar-events.ts";
import { DayEvents, type ListState } from "./day-events.ts";
import { EventDetailsDialog } from "./event-details-dialog.ts";
import {
  isRegisteredWebinar,
  mergeInvitationAccessCodes,
  mergeRegisteredWebinars,
  splitEvents,
} from "./event-lists.ts";
import { EventSearch } from "./event-search.ts";
import { FeatureCarousel } from "./feature-carousel.ts";
import { ListNotice } from "./list-notice.ts";
import { MonthGrid } from "./month-grid.ts";
import { PhoneAppPanel } from "./phone-app-panel.ts";
import { RangeButtons } from "./range-buttons.ts";

const refreshEvery = 600_000;
const expiryEvery = 60_000;

/** The signed-in user's home, with their events as cards and in a calendar. It holds the lists that these show. */
@Component({
  selector: "dashboard",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AccountMenu,
    BillingPlans,
    CalendarEvents,
    DemoJoin,
    EventSearch,
    FeatureCarousel,
    InvitationEventsComponent,
    ListNotice,
    Logo,
    MatIcon,
    MatIconButton,
    MatTabLink,
    MatTabNav,
    MatTabNavPanel,
    Named,
    MonthGrid,
    PastEvents,
    PhoneAppPanel,
    PublicWatchPartyGridComponent,
    RangeButtons,
    RecordingsPage,
    TodayEvents,
    TutorialCard,
    UpcomingEventsComponent,
  ],
  host: {
    "(document:click)": "closePages($event)",
    "(document:keydown.escape)": "pagesOpen = false",
    "(document:visibilitychange)": "lookAgain()",
    "(window:focus)": "lookAgain()",
  },
  templateUrl: "./dashboard.html",
  styleUrl: "./dashboard.css",
})
export class Dashboard implements OnInit {
  readonly appstate = inject(AppState);
  readonly actions = inject(EventActions);
  readonly #dialog = inject(MatDialog);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #eventRemote = inject(EventRemote);
  readonly #losses = inject(Losses);

  readonly pages = [
    { view: "dashboard", name: "Events", icon: "event", show: () => this.showDashboard() },
    { view: "publicEvents", name: "Public Events", icon: "public", show: () => this.showPublicEvents() },
    { view: "recordedEvents", name: "Recordings", icon: "video_library", show: () => this.showRecordedEvents() },
    { view: "joinDemo", name: "Join Demo Event", icon: "play_circle", show: () => this.showJoinDemo() },
    { view: "tutorial", name: "Tutorial", icon: "school", show: () => this.showTutorial() },
    { view: "billing", name: "Billing", icon: "credit_card", show: () => this.showBilling() },
  ] as const;
  /** The open tab, kept in the browser's history so that a reload and the way back lead to it. */
  clickedTab =
    this.pages.find(({ view }) => view === (history.state as { page?: string } | null)?.page)?.view ?? "dashboard";
  /** Whether the menu of pages is open, where it stands behind a button. */
  pagesOpen = false;
  shownTab: "event" | "invitations" | "past" = "event";

  selectedPublicEventTab = firstPublicTab;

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
  /** The day on which the lists were loaded, as they say "today". */
  #day = dayOf(clock.now()).getTime();
  /** Whether a form has just closed, so that a new event is scrolled to. */
  #expectsNewEvent = false;
  readonly #injector = inject(Injector);

  constructor() {
    this.#eventRemote.dialogClose.pipe(takeUntilDestroyed()).subscribe(() => {
      this.#expectsNewEvent = true;
      this.#loadAnew();
    });
    this.appstate.zoneChange.pipe(takeUntilDestroyed()).subscribe(() => this.#loadAnew());
    this.#eventRemote.getevent.pipe(takeUntilDestroyed()).subscribe(() => void this.getPastEvent());
    const timers = [
      setInterval(() => void this.loadRealTimeEvents(), refreshEvery),
      setInterval(() => void this.#followUpdate(), refreshEvery),
      setInterval(() => this.removeExpiredDashboardCards(), expiryEvery),
    ];
    inject(DestroyRef).onDestroy(() => {
      timers.forEach(clearInterval);
      this.#dialog.closeAll(); // no form stays over the sign-in page when the session has ended
    });
  }

  ngOnInit() {
    void this.updateDashboard();
  }

  updateDashboard() {
    return Promise.all([
      this.loadMyDashboardEvents(),
      this.getMyInvitation(),
      this.getPastEvent(),
      this.loadCalendarEvent(this.calendar.range),
    ]);
  }

  /** Loads the lists again, as events are changed on phones and in other windows, too. */
  lookAgain() {
    if (!document.hidden) this.#lookingAgain ??= this.updateDashboard().finally(() => (this.#lookingAgain = null));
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

  /** Whether this is inside a phone app, which serves better. */
  get isPhoneApp() {
    const { isDesktopView, isIOSWebView, isAndroidWebView } = this.appstate;
    return !isDesktopView && (isIOSWebView || isAndroidWebView);
  }

  /** Whether the menu of pages shows only icons. */
  get isRail() {
    return innerWidth >= 820 && innerWidth < 1280;
  }

  /** Loads the lists. Calls at the same time share one request. */
  loadMyDashboardEvents() {
    return (this.#myDashboardEventsRequest ??= this.#loadEvents().finally(
      () => (this.#myDashboardEventsRequest = null),
    ));
  }

  async getMyInvitation() {
    const invitations = await this.#eventRemote.getInvitationEvents().catch(this.#eventRemote.handleException);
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
    const past = await this.#eventRemote.getPastEvents().catch(this.#eventRemote.handleException);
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

  openSearchResult(hit: EventSearchHit) {
    openOnce(this.#dialog, EventDetailsDialog, { id: "event-details", width: "400px", data: hit });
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

  /** Loads a new version of the page while nobody looks: it may stay open for weeks. */
  async #followUpdate() {
    const mayReload = () => document.hidden && this.clickedTab === "dashboard" && !this.#losses.textOf("page");
    if (mayReload() && (await wasUpdated()) && mayReload()) location.reload();
  }

  /** Loads the page again, as a script that didn't come is asked for only once. */
  reload() {
    location.reload();
  }

  showDashboard() {
    this.#show("dashboard");
  }

  showPublicEvents() {
    this.#show("publicEvents");
  }

  showRecordedEvents() {
    this.#show("recordedEvents");
  }

  showJoinDemo() {
    this.#show("joinDemo");
  }

  showTutorial() {
    this.#show("tutorial");
  }

  showBilling() {
    this.#show("billing");
  }

  /** Closes the menu of pages after a press elsewhere. */
  closePages({ target }: Event) {
    if (target instanceof Element && !target.closest(".side")) this.pagesOpen = false;
  }

  tabClicked(tab: Dashboard["shownTab"]) {
    this.shownTab = tab;
    const load = {
      event: () => this.loadMyDashboardEvents(),
      invitations: () => this.getMyInvitation(),
      past: () => this.getPastEvent(),
    };
    void load[tab]();
  }

  createAllEvent() {
    return openKindChooser(this.#dialog);
  }

  #show(view: Dashboard["clickedTab"]) {
    if (view !== this.clickedTab) this.shownTab = "event";
    this.clickedTab = view;
    history.replaceState({ ...(history.state as object | null), page: view }, "");
    this.pagesOpen = false;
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
      if (created && (isNewExpected || this.#expectsNewEvent)) this.#bringIntoSight(created);
      this.#day = dayOf(clock.now()).getTime();
      this.#ownEvents = events;
      this.#showEvents();
    }
    if (events || this.eventState === "loading") this.eventState = events ? "shown" : "failed";
  }

  #showCalendar() {
    this.calendarEvent = mergeInvitationAccessCodes(this.calendar.events, this.myInvitations);
  }

  #bringIntoSight({ eventId }: EventRecord) {
    this.#expectsNewEvent = false;
    this.newestEvent = eventId;
    if (this.shownTab === "past") this.shownTab = "event"; // a past event was held again
    const read = () => {
      const card = this.#element.querySelector(`[data-event="${String(eventId)}"]`);
      card?.scrollIntoView({ block: "nearest", behavior: "smooth" });
    };
    afterNextRender({ read }, { injector: this.#injector });
  }

  /** Shows own events and webinars, which load one after the other. Each time both lists are made again. */
  #showEvents() {
    const now = clock.now();
    const lists = mergeRegisteredWebinars(splitEvents(this.#ownEvents, now), this.registeredWebinarEvents, now);
    this.todayEvent = lists.today;
    this.upcomingEvent = lists.upcoming;
  }
}
