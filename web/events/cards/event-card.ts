import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { format } from "date-fns";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { startOf } from "./event-times.ts";

const colours = ["green", "sand", "purple", "blue"];

/** An event with its day and times. What can be done with it is projected: a menu, then buttons. */
@Component({
  selector: "event-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatTooltip],
  template: `
    <div class="title">
      @if (tournament) {
        <mat-icon class="fill cup" aria-label="Tournament">trophy</mat-icon>
      }
      <h3 class="cut grow" [matTooltip]="event.eventName ?? ''" matTooltipPosition="above">{{ event.eventName }}</h3>
      <ng-content select="event-menu" />
    </div>
    <div class="when">
      <span
        class="day"
        [style.background]="'var(--vimo-card-' + colour + ')'"
        [style.color]="'var(--vimo-on-card-' + colour + ')'"
      >
        <mat-icon>calendar_today</mat-icon>
      </span>
      <div class="grow">
        <b>{{ date }}</b>
        @if (badge) {
          <span class="badge"><mat-icon class="fill">check_circle</mat-icon>{{ badge }}</span>
        }
        <p class="muted"><ng-content select="event-times" /></p>
      </div>
    </div>
    <div class="actions"><ng-content /></div>
  `,
  styleUrls: ["./cards.css", "./event-card.css"],
})
export class EventCard {
  @Input({ required: true }) event!: EventRecord;
  /** Its place in the list gives the colour. */
  @Input({ required: true }) index!: number;
  @Input() datePattern = "EEE, MMM d";
  @Input() badge = "";

  get tournament() {
    return isOn(this.event.isTournamentMode);
  }

  get colour() {
    return this.tournament ? "trophy" : colours[this.index % colours.length];
  }

  get date() {
    return format(startOf(this.event), this.datePattern);
  }
}
