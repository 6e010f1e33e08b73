/*
 * Shows public watch parties in tabs, one kind at a time, and fetches a kind when its tab is
 * chosen. `tab`, `state` and `publicPastEvents` work together: the template shows the list only in
 * the state "shown", and otherwise a notice from which one can try again. First showing, choosing
 * a tab, refreshing and retrying all go through `load`, which drops answers for a tab that has
 * been left.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import { EventKind } from "../../../protocol/enumerations.ts";
import { type LinkType, linkTypes, partyKinds } from "../../../protocol/party-kinds.ts";
import { type EventSearchHit, generalEventType } from "../../../protocol/rest/event-list-calls.ts";
import { Named } from "../../core/look/named.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { EventDialogs } from "../create/event-dialogs.ts";
import { ThumbnailService } from "../create/thumbnail-service.ts";
import type { ListState } from "../dashboard/day-events.ts";
import { ListNotice } from "../dashboard/list-notice.ts";
import { PublicWatchPartyCardComponent } from "./public-watch-party-card.ts";

/**
 * Kinds without a caption for a tab are left out, so the template can rely on having one.
 */
const tabs = linkTypes.filter((type) => partyKinds[type].tab);
export const firstPublicTab: LinkType = "HLS";

/** Watch parties that hosts show to everyone, by what they show. */
@Component({
  selector: "public-wach-party-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    ListNotice,
    MatButton,
    MatIcon,
    MatIconButton,
    MatTabLink,
    MatTabNav,
    MatTabNavPanel,
    Named,
    PublicWatchPartyCardComponent,
  ],
  template: `
    <h1 class="sr">Public Events</h1>
    <div class="tabs">
      <nav mat-tab-nav-bar class="grow" aria-label="Public Events" [tabPanel]="pane">
        @for (one of tabs; track one) {
          <button mat-tab-link [active]="tab === one" (click)="choose(one)">{{ partyKinds[one].tab }}</button>
        }
      </nav>
      <button matButton="tonal" class="vimo-small" (click)="create()">
        <mat-icon>videocam</mat-icon>Create Watch Party
      </button>
      <button matIconButton named="Refresh" (click)="load()"><mat-icon>refresh</mat-icon></button>
    </div>
    <mat-tab-nav-panel #pane class="pane">
      @if (state !== "shown") {
        <list-notice [state]="state" [count]="8" (retry)="load()" />
      } @else if (publicPastEvents.length) {
        <ul>
          @for (hit of publicPastEvents; track hit.event.eventId) {
            <li><public-watch-party-card [data]="hit" /></li>
          }
        </ul>
      } @else {
        <div class="card empty">
          <span class="art"><mat-icon>movie</mat-icon></span>
          @if (tab === generalEventType) {
            <b>No public shows right now</b>
          } @else {
            <b>No event found!</b>
            <span class="muted">Past watch parties appear here when their hosts show them to everyone</span>
          }
        </div>
      }
    </mat-tab-nav-panel>
  `,
  styleUrl: "./public-events.css",
})
export class PublicWatchPartyGridComponent implements OnInit, OnDestroy {
  readonly #eventDialogs = inject(EventDialogs);
  readonly #eventRemote = inject(EventRemote);
  readonly #thumbnails = inject(ThumbnailService);
  /**
   * A template sees only members of its class, so this and the next two fields pass on values of
   * the module and of imports.
   */
  readonly tabs = tabs;
  readonly generalEventType = generalEventType;
  readonly partyKinds = partyKinds;
  /**
   * Comes from the parent, but `choose` sets it as well, before the parent hears of it through
   * `tabChange`.
   */
  @Input({ required: true }) tab!: LinkType;
  @Output() readonly tabChange = new EventEmitter<LinkType>();
  publicPastEvents: readonly EventSearchHit[] = [];
  state: ListState = "loading";

  ngOnInit() {
    return this.load();
  }

  ngOnDestroy() {
    // The cards go away with the grid, so what still waits in the queue of thumbnails is dropped.
    this.#thumbnails.clearQueue();
  }

  choose(tab: LinkType) {
    // Pressing the current tab again neither reloads it nor tells the parent.
    if (tab === this.tab) return;
    // Set before `load` is called, because that reads the tab to ask for from here.
    this.tab = tab;
    this.tabChange.emit(tab);
    this.#thumbnails.clearQueue();
    // Hides the list of the former tab, and lets `load` show a failure as one. A refresh doesn't
    // pass here, so its old list stays in view.
    this.state = "loading";
    return this.load();
  }

  async load() {
    const { tab } = this;
    // After a failure `found` is whatever `handleException` returns. The lines below take a falsy
    // value as "no list came".
    const found = await this.#eventRemote.getPublicWatchParty(tab).catch(this.#eventRemote.handleException);
    // If "HLS" is asked for and another tab is chosen before the answer, `tab` is still "HLS" here
    // while `this.tab` is not, so the late list is dropped.
    if (tab !== this.tab) return; // another tab was chosen meanwhile
    if (found) this.publicPastEvents = found;
    // A list gives "shown", even an empty one, as an empty array is truthy; the template then says
    // that nothing was found. Without a list, "loading" becomes "failed", but "shown" stays, so a
    // refresh that fails keeps the events already there.
    if (found || this.state === "loading") this.state = found ? "shown" : "failed";
  }

  async create() {
    await this.#eventDialogs.open(EventKind.WatchParty);
    // Reached once the promise of `open` is fulfilled. The list is not loaded again here.
    this.#eventRemote.dialogClosed();
  }
}
