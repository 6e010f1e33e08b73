/*
 * Shows the signed-in user's home page and decides which of its views and event lists is open. The
 * lists and their loading come from DashboardLists; this class starts the first load, loads a list
 * again when its tab is pressed and scrolls to a given event. Changes of view go through #show,
 * which also writes the view into the browser's history, where the next instance finds it. A timer
 * checks for a new version of the page and reloads it if that disturbs nobody.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  type OnInit,
  viewChild,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { EventSearchHit } from "../../../protocol/rest/event-list-calls.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { Logo } from "../../core/look/logo.ts";
import { Losses } from "../../core/losses.ts";
import { wasUpdated } from "../../core/navigation/was-updated.ts";
import { EventActions } from "../cards/event-actions.ts";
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
import { DashboardLists } from "./dashboard-lists.ts";
import { EventDetailsDialog } from "./event-details-dialog.ts";
import { EventSearch } from "./event-search.ts";
import { FeatureCarousel } from "./feature-carousel.ts";
import { ListNotice } from "./list-notice.ts";
import { MonthGrid } from "./month-grid.ts";
import { PhoneAppPanel } from "./phone-app-panel.ts";
import { RangeButtons } from "./range-buttons.ts";

/** Milliseconds between two looks for a new version of the page. */
const updateEvery = 600_000;

/** The signed-in user's home, with their events as cards and in a calendar. */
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
export class Dashboard extends DashboardLists implements OnInit {
  readonly actions = inject(EventActions);
  readonly #dialog = inject(MatDialog);
  /**
   * The search for a card in bringIntoSight starts here, so it stays within this component.
   */
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #losses = inject(Losses);
  readonly #injector = inject(Injector);
  /**
   * Undefined as long as the upcoming list isn't rendered, so callers have to allow for that.
   */
  readonly upcoming = viewChild(UpcomingEventsComponent);

  /**
   * Must stay above clickedTab, whose initial value is looked up here. A page in the history that
   * matches no view falls back to "dashboard". The constant assertion keeps the view names as
   * literals, and they make up the type that #show accepts.
   */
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
  /**
   * The list that is open within the events view. Its values are also the keys of the loaders in
   * tabClicked, so a new tab needs a loader there.
   */
  shownTab: "event" | "invitations" | "past" = "event";

  selectedPublicEventTab = firstPublicTab;

  constructor() {
    super();
    const timer = setInterval(() => void this.#followUpdate(), updateEvery);
    // Without this the interval would go on after the component is gone and could still reload the
    // page.
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
      this.#dialog.closeAll(); // no form stays over the sign-in page when the session has ended
    });
  }

  ngOnInit() {
    // Not awaited: the component renders while the lists are still loading.
    void this.updateDashboard();
  }

  /** Whether this is inside a phone app, which serves better. */
  get isPhoneApp() {
    // The desktop view wins: with isDesktopView and isIOSWebView both true, this is false.
    const { isDesktopView, isIOSWebView, isAndroidWebView } = this.appstate;
    return !isDesktopView && (isIOSWebView || isAndroidWebView);
  }

  /** Whether the menu of pages shows only icons. */
  get isRail() {
    // True from 820 up to 1279 pixels, false at 819 and at 1280. The width is read anew on each
    // call, and nothing here listens for a resize.
    return innerWidth >= 820 && innerWidth < 1280;
  }

  openSearchResult(hit: EventSearchHit) {
    // The hit travels as the dialog's data, and EventDetailsDialog builds its card from it.
    openOnce(this.#dialog, EventDetailsDialog, { id: "event-details", width: "400px", data: hit });
  }

  /** Loads a new version of the page while nobody looks: it may stay open for weeks. */
  async #followUpdate() {
    // The page must be hidden, the events view open and no text held for "page" in Losses. Any one
    // of these failing puts the reload off until the timer's next round.
    const mayReload = () => document.hidden && this.clickedTab === "dashboard" && !this.#losses.textOf("page");
    // Asked twice on purpose: the first check saves the request for the version, the second covers
    // a user who came back or opened another view while it was under way.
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
    // The target of an event need not be an element, and closest exists just on elements. A press
    // inside ".side" leaves the menu open.
    if (target instanceof Element && !target.closest(".side")) this.pagesOpen = false;
  }

  /**
   * Opens the tab at once and loads its list afterwards, so what was loaded before can show
   * meanwhile. Pressing the open tab again works as a refresh.
   */
  tabClicked(tab: Dashboard["shownTab"]) {
    this.shownTab = tab;
    // Functions rather than promises, so that just the chosen list is requested.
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

  /**
   * The one place where the view changes after construction, which keeps clickedTab and the
   * history in step.
   */
  #show(view: Dashboard["clickedTab"]) {
    // Has to come before the assignment, as it compares with the old view. From "past", pressing
    // the same view again keeps "past", while going to billing and back leads to "event".
    if (view !== this.clickedTab) this.shownTab = "event";
    this.clickedTab = view;
    // Replaces the entry instead of adding one, so the back button doesn't step through the views.
    // The spread keeps what else is stored in the state, such as the router's own data; a null
    // state spreads to nothing.
    history.replaceState({ ...(history.state as object | null), page: view }, "");
    this.pagesOpen = false;
  }

  /**
   * Scrolls to an event's card, whether it stands among today's events or the upcoming ones. The
   * event tab is opened first, since the card may not be rendered under another tab.
   */
  protected bringIntoSight({ eventId }: EventRecord) {
    this.shownTab = "event";
    const read = () => {
      // Null if the event has no card in the page. The upcoming list is asked as well, so the
      // caller needn't know which list holds the event.
      const today = this.#element.querySelector(`[data-event="${String(eventId)}"]`);
      // With "nearest", a card that is already in full view doesn't move.
      today?.scrollIntoView({ block: "nearest", behavior: "smooth" });
      this.upcoming()?.cards().scrollTo(eventId);
    };
    // The card may not exist until the next rendering, hence the wait. This runs outside an
    // injection context, where afterNextRender fails unless it is given an injector.
    afterNextRender({ read }, { injector: this.#injector });
  }
}
