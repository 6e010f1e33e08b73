/*
 * Shows a public watch party as a card whose buttons depend on where the event is in its life.
 * `life` is worked out from the clock, and the template, the caption and the actions go by it: an
 * event to come can only be shared, a running one can be joined, and a past one can be played. A
 * link to highlights changes what is shared and, once the event is over, what is played. Joining
 * is left to `EventActions`, playing to `RecordingActions`.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { partyKindOf } from "../../../protocol/party-kinds.ts";
import type { EventSearchHit } from "../../../protocol/rest/event-list-calls.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { Named } from "../../core/look/named.ts";
import { EventActions } from "../cards/event-actions.ts";
import { lifeOf, startOf } from "../cards/event-times.ts";
import { EventTimes } from "../cards/event-times-line.ts";
import { EventMedia } from "../create/event-media.ts";
import { RecordingActions } from "./recording-actions.ts";

/** A watch party that its host shows to everyone: a recording, or a stream that runs now or will. */
@Component({
  selector: "public-watch-party-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventMedia, EventTimes, MatButton, MatIcon, MatIconButton, Named],
  host: { class: "card" },
  template: `
    <event-media publicEvent inQueue [eventId]="event.eventId" />
    <div class="title">
      <h3 class="cut grow" [title]="event.eventName ?? ''">{{ event.eventName }}</h3>
      @if (data.highlightlink || life !== "over") {
        <button matIconButton class="vimo-small" named="Share Link" (click)="share()"><mat-icon>link</mat-icon></button>
      }
    </div>
    <p class="muted">{{ date }} · <event-times [event]="event" /></p>
    @if (event.hostName) {
      <p class="muted cut">{{ event.hostName }}</p>
    }
    @if (life !== "to come") {
      <button matButton="tonal" [disabled]="isOpening" [attr.aria-busy]="isOpening" (click)="open()">
        @if (!isOpening) {
          <mat-icon>{{ isLive ? "videocam" : "play_circle" }}</mat-icon>
        }
        {{ entry }}
      </button>
    }
  `,
  styleUrl: "../cards/cards.css",
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vimo-space-1);
      padding: var(--vimo-space-3);
    }
    .title {
      margin-top: var(--vimo-space-2);
    }
    p {
      font: var(--mat-sys-body-small);
    }
    button[matButton] {
      margin-top: var(--vimo-space-3);
    }
  `,
})
export class PublicWatchPartyCardComponent {
  readonly #actions = inject(EventActions);
  readonly #recordings = inject(RecordingActions);
  @Input({ required: true }) data!: EventSearchHit;
  /**
   * True from the press until `open` is done. It disables the button, so that a second press can't
   * start the same thing twice.
   */
  isOpening = false;

  get event() {
    return this.data.event;
  }

  get life() {
    // Reads the clock at each call, so the same card can pass from "to come" to "on" and "over"
    // without new data. No timer is set here: the change shows when the template is next checked.
    return lifeOf(this.event, clock.now());
  }

  get isLive() {
    return this.life === "on";
  }

  get date() {
    return formatInstant(startOf(this.event), "MMM d, y");
  }

  get entry() {
    // Being live goes first, as in `open`, so that the caption of a running event names what the
    // press does.
    if (this.isLive) return "Watch Live";
    const { highlights } = partyKindOf(this.event);
    // Needs both the link and a word for the highlights of this kind: with the word "Match" it
    // reads "Watch Match Highlights".
    return this.data.highlightlink && highlights ? `Watch ${highlights} Highlights` : "Play Watch Party";
  }

  async open() {
    this.isOpening = true;
    try {
      // A running event is joined even if it has highlights already. These count only when it is
      // no longer live.
      if (this.isLive) await this.#actions.joinEvent(this.event);
      else if (this.data.highlightlink) await this.#recordings.playWatchPartyHighLight(this.event);
      else await this.#recordings.playWatchParty(this.event);
    } finally {
      // Frees the button after a failure, too. The error itself is not caught here and goes on to
      // the caller.
      this.isOpening = false;
    }
  }

  share() {
    const { highlightlink } = this.data;
    // The link to highlights goes first. The template offers sharing if there is such a link or
    // the event isn't over, so the event's own link is copied only for one that runs or is to
    // come.
    return highlightlink ? this.#recordings.shareHighlightLink(highlightlink) : this.#actions.copy(this.event);
  }
}
