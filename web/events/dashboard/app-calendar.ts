/*
 * Puts the range buttons, the month grid and the day's list around one DayEvents, which holds the
 * chosen range, day, month, marks and events. The children report presses, the template hands them
 * to DayEvents, and what it loads flows back to them through their inputs. Closed dialogs and a
 * change of time zone load the current range again.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, type OnInit, Output } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { format } from "date-fns";
import { merge } from "rxjs";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { dayOf } from "../../core/dates/days.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { openKindChooser } from "../create/open-kind-chooser.ts";
import { CalendarEvents } from "./calendar-events.ts";
import { DayEvents } from "./day-events.ts";
import { MonthGrid } from "./month-grid.ts";
import { RangeButtons } from "./range-buttons.ts";

/** The signed-in user's events by day, for a panel of a room. */
@Component({
  selector: "app-calendar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CalendarEvents, MatButton, MatIcon, MonthGrid, RangeButtons],
  template: `
    <range-buttons [range]="calendar.range" (chosen)="calendar.load($event)" />
    <month-grid
      [selected]="calendar.selectedDate"
      [shown]="calendar.shown"
      [marks]="calendar.dots"
      (picked)="calendar.pick($event)"
      (monthChange)="calendar.showMonth($event)"
    />
    <header>
      <h3 class="grow">
        {{ format(calendar.selectedDate, "d MMMM, yyyy") }}
        <span class="muted">{{ format(calendar.selectedDate, "EEEE") }}</span>
      </h3>
      @if (canCreate) {
        <button matButton="tonal" class="vimo-small cal-new" (click)="createEvent()">
          <mat-icon>add</mat-icon>New event
        </button>
      }
    </header>
    <div class="events">
      <calendar-events [refreshEvents]="calendar.events" [day]="calendar.selectedDate" [isDashboard]="isDashboard" />
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-3);
    }
    header {
      display: flex;
      align-items: center;
      border-top: 1px solid var(--mat-sys-outline-variant);
      padding-top: var(--vimo-space-3);
    }
    h3 {
      font: var(--mat-sys-title-medium);
    }
    h3 span {
      display: block;
      font: var(--mat-sys-body-small);
    }
    .events {
      max-height: 22rem;
      overflow-y: auto;
      margin-right: -8px; /* for the menus' buttons, which stand that far out */
      padding-right: 8px;
    }
  `,
})
export class AppCalendar implements OnInit {
  readonly #dialog = inject(MatDialog);
  readonly #eventRemote = inject(EventRemote);
  /**
   * Must stay below #eventRemote: fields are set in order, and DayEvents is given the remote here.
   */
  readonly calendar = new DayEvents(this.#eventRemote);
  readonly format = format;

  /**
   * False here but true in CalendarEvents, so the template passes it on and the list doesn't fall
   * back to its own default.
   */
  @Input() isDashboard = false;
  @Output() readonly refreshDashboard = new EventEmitter<void>();

  constructor() {
    // Stands in the constructor because takeUntilDestroyed without an argument needs an injection
    // context. It ends the subscription with the component; otherwise a closed panel would go on
    // loading.
    merge(this.#eventRemote.dialogClose, inject(AppState).zoneChange)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.calendar.load(this.calendar.range));
  }

  ngOnInit() {
    void this.calendar.load("today");
  }

  /**
   * Compares whole days, so that today still counts. At 15:00 on the 10th, the 10th passes and the
   * 9th doesn't; against the time itself, the 10th would fail too.
   */
  get canCreate() {
    return this.calendar.selectedDate >= dayOf(clock.now());
  }

  async createEvent() {
    // The signal below waits for the chooser's promise and isn't sent if that fails.
    await openKindChooser(this.#dialog, { todayDate: this.calendar.selectedDate, isDashboard: this.isDashboard });
    this.refreshDashboard.emit();
  }
}
