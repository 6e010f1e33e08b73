/*
 * Lists public events under three tabs, with a search by name. Choosing a tab asks the platform
 * for that tab's events, while the search only filters what has already arrived and sends nothing.
 * The field state decides between the notice for loading or failure and the list itself. Requests
 * can overlap when tabs are switched quickly, so an answer is kept only if its tab is still the
 * chosen one.
 */
import { ChangeDetectionStrategy, Component, inject, type OnDestroy, type OnInit } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import { type EventSearchHit, generalEventType } from "../../../protocol/rest/event-list-calls.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { tintOf } from "../cards/card-tints.ts";
import { ThumbnailService } from "../create/thumbnail-service.ts";
import type { ListState } from "../dashboard/day-events.ts";
import { ListNotice } from "../dashboard/list-notice.ts";
import { WatchPartyEventCardComponent } from "./watch-party-event-card.ts";

/**
 * The values of type and available go into the request as they are. Upcoming and Live share a type
 * and differ only in available. The word tracks the tab in the template, where "live" also
 * switches on the live look.
 */
const tabs = [
  { word: "past-games", label: "Past Games", type: "cricket", available: "" },
  { word: "upcoming", label: "Upcoming", type: generalEventType, available: "future" },
  { word: "live", label: "Live", type: generalEventType, available: "live" },
] as const;
type Tab = (typeof tabs)[number];

/** Matches and streams that hosts show to everyone, for visitors without an account. */
@Component({
  selector: "public-events-tabs",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ListNotice, MatIcon, MatTabLink, MatTabNav, MatTabNavPanel, SearchField, WatchPartyEventCardComponent],
  template: `
    <div class="head">
      <h1>Public events</h1>
      <nav mat-tab-nav-bar class="grow" aria-label="Public events" [tabPanel]="pane">
        @for (tab of tabs; track tab.word) {
          <button mat-tab-link [active]="tab === selectedPublicEventTab" (click)="tabClicked(tab)">
            @if (tab.word === "live") {
              <i></i>
            }
            {{ tab.label }}
          </button>
        }
      </nav>
      <search-field label="Search public events" placeholder="Search by name" [(text)]="searchkey" />
    </div>
    <mat-tab-nav-panel #pane>
      @if (state !== "shown") {
        <list-notice [state]="state" [count]="6" (retry)="showPublicEvents()" />
      } @else if (found.length) {
        <ul>
          @for (hit of found; track hit.event.eventId) {
            <li>
              <watch-party-past-games-event-card
                [data]="hit"
                [style]="tintOf(hit)"
                [isLive]="selectedPublicEventTab.word === 'live'"
              />
            </li>
          }
        </ul>
      } @else {
        <div class="card empty">
          <span class="art"><mat-icon>event_busy</mat-icon></span>
          <b>No event found!</b>
          <span class="muted">{{
            publicWatchPartyEvents.length ? "Try another name" : "Come back later, or join an event by its link"
          }}</span>
        </div>
      }
    </mat-tab-nav-panel>
  `,
  styleUrl: "./public-events-tabs.css",
})
export class PublicEventsTabsComponent implements OnInit, OnDestroy {
  readonly #eventRemote = inject(EventRemote);
  readonly #thumbnails = inject(ThumbnailService);
  readonly tabs = tabs;
  /**
   * Refers to an entry of tabs itself and not a copy, as tabs are compared by identity here and in
   * the template.
   */
  selectedPublicEventTab: Tab = tabs[0];
  publicWatchPartyEvents: readonly EventSearchHit[] = [];
  searchkey = "";
  state: ListState = "loading";

  ngOnInit() {
    return this.showPublicEvents();
  }

  ngOnDestroy() {
    // The thumbnail service is injected and may outlast this component, so its queue is emptied on
    // leaving.
    this.#thumbnails.clearQueue();
  }

  get found() {
    // Filters anew at each reading, so the list follows the search field without another request.
    return this.publicWatchPartyEvents.filter(({ event }) => isFoundIn(event.eventName, this.searchkey));
  }

  /** The colour of a card, the same while a search hides others. */
  tintOf = (hit: EventSearchHit) => tintOf(this.publicWatchPartyEvents.indexOf(hit));

  tabClicked(tab: Tab) {
    // A click on the open tab neither empties the list nor loads it again.
    if (tab === this.selectedPublicEventTab) return;
    this.selectedPublicEventTab = tab;
    this.publicWatchPartyEvents = [];
    // Comes before the next load, so that the queue is emptied of the old tab's work and not of
    // the new one's.
    this.#thumbnails.clearQueue();
    return this.showPublicEvents();
  }

  /**
   * Serves the first load, a change of tab and the retry button alike, and goes back to "loading"
   * each time.
   */
  async showPublicEvents() {
    const tab = this.selectedPublicEventTab;
    this.state = "loading";
    const found = await this.#eventRemote
      .getHomeScreenPastGames(tab.type, tab.available)
      .catch(this.#eventRemote.handleException);
    // If Live is chosen while Past Games still loads, the late answer for Past Games ends here and
    // leaves both list and state to the request for Live.
    if (tab !== this.selectedPublicEventTab) return; // another tab was chosen meanwhile
    this.publicWatchPartyEvents = found ?? [];
    // An empty array still counts as found, so a tab without events says so, while a failed
    // request offers a retry.
    this.state = found ? "shown" : "failed";
  }
}
