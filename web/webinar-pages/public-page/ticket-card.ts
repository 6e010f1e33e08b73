/*
 * Shows a registration's result: link and code in fields that can be copied, or a notice in their
 * place. The inputs alone decide what appears, and the heading, the fields and the buttons all
 * depend on whether there is a notice. Joining and leaving are only reported to the parent, which
 * does the navigating. Time matters too: well before the start the calendar link is the main
 * button, and later joining is.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { calendarEntryPath } from "../../../protocol/rest/registration-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { CopyService } from "../../core/copy-service.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { MailLink } from "../../core/pages/mail-link.ts";
import { Named } from "../../core/look/named.ts";
import { EventTimes } from "../../events/cards/event-times-line.ts";
import { hour } from "../../events/create/event-times.ts";

/** Somebody's seat in a webinar: the link and the code that open it, or where to find them. */
@Component({
  selector: "ticket-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventTimes, MatButton, MatFormFieldModule, MatIcon, MatIconButton, MatInput, MailLink, Named],
  styles: `
    :host {
      display: grid;
      gap: 16px;
      width: 100%;
      text-align: center;
      overflow-wrap: anywhere;
    }
    .done {
      justify-self: center;
      --vimo-icon: 48px;
      color: var(--vimo-success);
    }
    h2 {
      font: var(--mat-sys-headline-small);
    }
    .code {
      font-family: ui-monospace, monospace;
      letter-spacing: 0.06em;
    }
  `,
  template: `
    <mat-icon class="done fill">check_circle</mat-icon>
    <h2 id="ticket-heading">{{ notice && !isMailHeld ? "Check your email" : "Confirmed!" }}</h2>
    @if (notice) {
      <p>
        {{ notice }}.
        @if (!isMailHeld) {
          <mail-link />
        }
      </p>
    } @else {
      <p>
        You are registered for <b>{{ event.eventName }}</b>
      </p>
      @if (event.startTime) {
        <p>{{ formatInstant(event.startTime, "EEEE, MMMM d, yyyy") }}, <event-times hasZone [event]="event" /></p>
      }
      @for (field of fields; track field.label) {
        <mat-form-field class="vimo-well copy-box">
          <mat-label>{{ field.label }}</mat-label>
          <input
            matInput
            readonly
            [id]="field.id"
            [class.code]="field.id === 'registered-access-code'"
            [value]="field.value()"
            (focus)="$any($event.target).select()"
          />
          <button
            matIconButton
            matIconSuffix
            [named]="field.copies"
            (click)="copying.copy(field.value(), field.copied)"
          >
            <mat-icon>content_copy</mat-icon>
          </button>
        </mat-form-field>
      }
    }
    @if (hasActions) {
      @if (!notice) {
        @if (isEarly) {
          <a matButton="filled" class="vimo-large" [href]="calendarEntry"
            ><mat-icon>event</mat-icon>Add to your calendar</a
          >
        }
        <button [matButton]="isEarly ? 'tonal' : 'filled'" class="vimo-large" (click)="join.emit()">
          Join Event Now
        </button>
      }
      @if (leaving) {
        <button matButton (click)="leave.emit()">{{ leaving }}</button>
      }
    } @else {
      @if (!notice) {
        <p class="muted">Keep this code: it opens the webinar on any device.</p>
      }
      <button matButton (click)="leave.emit()">Close</button>
    }
  `,
})
export class TicketCard {
  /**
   * The template calls this service directly, with the value and the message of the field whose
   * button was clicked.
   */
  readonly copying = inject(CopyService);
  readonly #appState = inject(AppState);
  readonly formatInstant = formatInstant;
  /**
   * Three fields of the event suffice, so a parent can pass any reply that carries them. Without a
   * start time the line with the date is left out.
   */
  @Input({ required: true }) event!: Pick<EventRecord, "eventName" | "startTime" | "endTime">;
  @Input() joinLink = "";
  @Input() accessCode = "";
  /** Shown in place of link and code. */
  @Input() notice = "";
  /** Whether no mail has left, as the host's address isn't verified yet. */
  @Input() isMailHeld = false;
  /**
   * When false, the calendar, join and leaving buttons give way to a single Close button, which
   * emits `leave` as well.
   */
  @Input() hasActions = true;
  /** The caption of the button that leaves. If it is empty the ticket stays. */
  @Input() leaving = "Return to Dashboard";
  /**
   * Emitted by the join button, which is there only with actions and without a notice.
   */
  @Output() readonly join = new EventEmitter<void>();
  @Output() readonly leave = new EventEmitter<void>();

  /** Whether the webinar starts in more than an hour. */
  get isEarly() {
    // For a start at 10:00 this is true at 8:59, with 61 minutes left, and false at 9:00, when
    // exactly an hour is left. A missing start time counts as 0 and is never early. As a getter it
    // is worked out anew at each change detection, so the buttons can change while the card is
    // open.
    return (this.event.startTime ?? 0) - clock.now() > hour;
  }

  /**
   * The code at the end identifies the registration, so the address is of use only once there is
   * one. The template shows the link only without a notice, when the card presents a code.
   */
  get calendarEntry() {
    return this.#appState.RestUrl + calendarEntryPath + this.accessCode;
  }

  /**
   * One entry for each box that can be copied. The template compares the id
   * "registered-access-code" to set the code in monospace, so renaming it here alone would lose
   * that style.
   */
  readonly fields = [
    {
      id: "registered-join-link",
      label: "Join Link",
      copies: "Copy link",
      copied: "Link copied!",
      // A function, because this list is built once, before Angular sets the inputs. A plain value
      // would remain the initial "".
      value: () => this.joinLink,
    },
    {
      id: "registered-access-code",
      label: "Access Code",
      copies: "Copy code",
      copied: "Code copied!",
      // Read again at each rendering and on copying, so the box and the clipboard get the same
      // current code.
      value: () => this.accessCode,
    },
  ];
}
