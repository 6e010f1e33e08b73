/*
 * Looks up events by name as the text changes and offers the hits in a list below the box. Typing,
 * a click in the box and the search button lead to searchEvent, which asks two remote searches at
 * once, drops answers that come too late, and sorts the rest by type. The template draws from the
 * fields that it leaves behind: isSearchInput opens the list, searchedEvent fills it, and failed
 * picks the words for an empty one. Choosing a hit closes the list and hands the hit to the
 * parent, which decides what opening means.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatFormField, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import type { EventSearchHit } from "../../../protocol/rest/event-list-calls.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";

/**
 * The order of the groups in the list. searchEvent collects hits type by type from these arrays,
 * so a type that is absent here would vanish from the results.
 */
const order: EventSearchHit["typeOfEvent"][] = ["Today's Event", "Upcoming Event", "Invitation", "Past Event"];
const publicFirst: typeof order = ["Public Event", ...order];
const publicLast: typeof order = [...order, "Public Event"];

/** Finds events by name while one types. */
@Component({
  selector: "event-search",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatFormField, MatIcon, MatIconButton, MatInput, MatSuffix],
  host: { "(document:click)": "closeOutside($event)", "(keydown.escape)": "isSearchInput = false" },
  template: `
    <mat-form-field>
      <input
        matInput
        id="searchbox"
        type="search"
        autocomplete="off"
        placeholder="Search events"
        aria-label="Search events"
        [ngModel]="searchedText"
        (ngModelChange)="searchEvent($event)"
        (click)="searchEvent(searchedText)"
      />
      <button matIconButton matIconSuffix class="vimo-small" aria-label="Search" (click)="searchEvent(searchedText)">
        <mat-icon>search</mat-icon>
      </button>
    </mat-form-field>
    @if (isSearchInput) {
      <ul class="card results" aria-label="Events found">
        @for (hit of searchedEvent; track hit.event.eventId) {
          <li>
            <button type="button" (click)="open(hit)">
              <b class="cut">{{ hit.event.eventName }}</b>
              <span class="chip">{{ hit.typeOfEvent }}</span>
              <span class="muted">{{ formatInstant(hit.event.startTime, "MMM d, y") }}</span>
            </button>
          </li>
        } @empty {
          <li class="none muted" role="status">{{ failed ? "The search failed. Try again" : "No events found" }}</li>
        }
      </ul>
    }
  `,
  styleUrl: "./event-search.css",
})
export class EventSearch {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef);
  readonly #eventRemote = inject(EventRemote);
  /** Whether other people's recordings come before the user's own events. */
  @Input() publicFirst = false;
  @Output() readonly openSearchResult = new EventEmitter<EventSearchHit>();

  searchedText = "";
  searchedEvent: EventSearchHit[] = [];
  isSearchInput = false;
  failed = false;
  readonly formatInstant = formatInstant;

  async searchEvent(text: string) {
    this.searchedText = text;
    const name = text.trim();
    if (!name) {
      this.isSearchInput = false;
      this.searchedEvent = [];
      return;
    }
    // Both requests start here, before either is awaited, so the wait is as long as the slower one
    // and not the sum.
    const searches = [this.#eventRemote.getEventsByName(name), this.#eventRemote.getAllWatchPartyPastEvent(name)];
    // Each search has its own catch, so one that fails leaves the other's hits usable.
    const found = await Promise.all(searches.map((hits) => hits.catch(this.#eventRemote.handleException)));
    // Compares the untrimmed text, as stored above. If "par" is answered after "party" was typed,
    // or after the box was emptied, the old answer is dropped.
    if (this.searchedText !== text) return; // something else was typed meanwhile
    // A failed search leaves undefined in its place, while one without hits leaves an empty array.
    // The template mentions the failure only when there is nothing to list.
    this.failed = found.includes(undefined);
    const hits = found.flatMap((some) => some ?? []);
    const types = this.publicFirst ? publicFirst : publicLast;
    // Hits of one type keep the order in which they came. With publicLast, a past event, an
    // invitation and one of today come out as today's, invitation, past.
    this.searchedEvent = types.flatMap((type) => hits.filter((hit) => hit.typeOfEvent === type));
    this.isSearchInput = true;
  }

  open(hit: EventSearchHit) {
    this.isSearchInput = false;
    this.openSearchResult.emit(hit);
  }

  closeOutside({ target }: Event) {
    if (target instanceof Node && !this.#element.nativeElement.contains(target)) this.isSearchInput = false;
  }
}
