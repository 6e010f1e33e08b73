/*
 * Draws one event as a card, with a title row, the day and times, and a row of buttons. Two inputs
 * decide what shows: the event gives the name, the trophy and the times, while the face gives the
 * main button, an optional badge, whether there is a menu, and which button, if any, stands beside
 * the main one. Presses go to the injected services or to the face's own enter(). The card doesn't
 * remove itself after a deletion. It passes the event up, and the owner of the list has to drop
 * it.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { RecordingActions } from "../public/recording-actions.ts";
import type { CardFace } from "./card-faces.ts";
import { tintOf } from "./card-tints.ts";
import { EventActions } from "./event-actions.ts";
import { EventMenu } from "./event-menu.ts";
import { startOf } from "./event-times.ts";
import { EventTimes } from "./event-times-line.ts";

/** An event with its day and times, the way into it and its link. */
@Component({
  selector: "event-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventMenu, EventTimes, MatButton, MatIcon, MatTooltip],
  host: { class: "card" },
  template: `
    <div class="title">
      @if (tournament) {
        <mat-icon class="fill cup" aria-hidden="false" aria-label="Tournament">trophy</mat-icon>
      }
      <h3 class="cut grow" [matTooltip]="event.eventName ?? ''" matTooltipPosition="above">{{ event.eventName }}</h3>
      @if (face.hasMenu) {
        <event-menu [event]="event" (deleted)="deleted.emit($event)" />
      }
    </div>
    <div class="when">
      <span class="day" [style]="tintOf(index, tournament)">
        <mat-icon>calendar_today</mat-icon>
      </span>
      <div class="grow">
        <b>{{ date }}</b>
        @if (face.badge) {
          <span class="badge"><mat-icon class="fill">check_circle</mat-icon>{{ face.badge }}</span>
        }
        <p class="muted"><event-times [event]="event" /></p>
      </div>
    </div>
    <div class="actions">
      <button matButton="tonal" class="vimo-small" (click)="face.enter()">
        <mat-icon>{{ face.icon ?? "videocam" }}</mat-icon>{{ face.entry }}
      </button>
      @if (face.beside === "link") {
        <button matButton="outlined" class="vimo-small" (click)="actions.copy(event)">
          <mat-icon>link</mat-icon>Copy Link
        </button>
      } @else if (face.beside === "teams") {
        <button matButton="outlined" class="vimo-small" (click)="actions.editReScheduleEvent(event)">
          <mat-icon>groups</mat-icon>Teams
        </button>
      } @else if (face.beside === "requests") {
        <button matButton="outlined" class="vimo-small" (click)="actions.openWatchPartyRsvp(event)">
          <mat-icon>how_to_reg</mat-icon>Details
        </button>
      } @else if (face.beside === "solo") {
        <button matButton="outlined" class="vimo-small" (click)="actions.watchSolo(event)">
          <mat-icon>movie</mat-icon>Watch Solo
        </button>
      } @else if (face.beside === "recording") {
        <button matButton="outlined" class="vimo-small" (click)="recordings.play(event)">
          <mat-icon>play_circle</mat-icon>Play
        </button>
      }
    </div>
  `,
  styleUrls: ["./cards.css", "./event-card.css"],
})
export class EventCard {
  readonly actions = inject(EventActions);
  /**
   * Needed for the Play button alone, which shows when the face's beside is "recording".
   */
  readonly recordings = inject(RecordingActions);
  /**
   * The template can reach only members of the class, so the imported function is put on the
   * instance.
   */
  readonly tintOf = tintOf;
  @Input({ required: true }) event!: EventRecord;
  /**
   * If beside is none of the names that the template tests, the main button stands alone. Without
   * an icon of its own, the main button shows videocam.
   */
  @Input({ required: true }) face!: CardFace;
  /** Its index in the list gives the colour. */
  @Input({ required: true }) index!: number;
  /**
   * Repeats what the menu emits, so it fires only on cards whose face has a menu.
   */
  @Output() readonly deleted = new EventEmitter<EventRecord>();

  get tournament() {
    return isOn(this.event.isTournamentMode);
  }

  /**
   * A face may bring its own pattern. The default one gives "Thu, May 14" for 14 May 2026. An
   * event without a start is formatted as the instant 0, which startOf returns for a missing time.
   */
  get date() {
    return formatInstant(startOf(this.event), this.face.datePattern ?? "EEE, MMM d");
  }
}
