/*
 * Lists today's events in a table within a dialog, where each can be started or joined, and the
 * host's own copied, edited or deleted. The rows are read from a function given by the dashboard
 * and not from a copy, so each redraw works with the current list, cut down to one page. On a
 * narrow screen most columns go: the times move below the name and the other actions into the
 * event menu. Starting an event closes the dialog, and so can a deletion.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import {
  MAT_DIALOG_DATA,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatPaginator, MatPaginatorIntl } from "@angular/material/paginator";
import { MatTableModule } from "@angular/material/table";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventActions } from "./event-actions.ts";
import { EventMenu } from "./event-menu.ts";
import { EventTimes } from "./event-times-line.ts";

/**
 * Only the label differs from the standard texts. The component provides this object itself, so
 * paginators outside the dialog keep theirs.
 */
const words = Object.assign(new MatPaginatorIntl(), { itemsPerPageLabel: "Events on a page" });

/** All events of today, a row each. */
@Component({
  selector: "today-events-table-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    EventMenu,
    EventTimes,
    MatButton,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatIcon,
    MatIconButton,
    MatPaginator,
    MatTableModule,
  ],
  providers: [{ provide: MatPaginatorIntl, useValue: words }],
  template: `
    <h2 mat-dialog-title>Today’s events</h2>
    <mat-dialog-content>
      <div class="rows">
        <table mat-table [dataSource]="page">
          <ng-container matColumnDef="eventname" sticky>
            <th mat-header-cell *matHeaderCellDef>Event Name</th>
            <td mat-cell *matCellDef="let event" class="name">
              {{ event.eventName }}
              @if (isNarrow.matches) {
                <event-times class="muted" [event]="event" />
              }
            </td>
          </ng-container>
          <ng-container matColumnDef="time">
            <th mat-header-cell *matHeaderCellDef>Time</th>
            <td mat-cell *matCellDef="let event"><event-times [event]="event" /></td>
          </ng-container>
          <ng-container matColumnDef="link">
            <th mat-header-cell *matHeaderCellDef>Link</th>
            <td mat-cell *matCellDef="let event">
              @if (!actions.isAttendeeCard(event)) {
                <button matButton class="vimo-small" (click)="actions.copy(event)">
                  <mat-icon>content_copy</mat-icon>Copy link
                </button>
              }
            </td>
          </ng-container>
          <ng-container matColumnDef="delete">
            <th mat-header-cell *matHeaderCellDef>Delete</th>
            <td mat-cell *matCellDef="let event">
              @if (!actions.isAttendeeCard(event)) {
                <button matButton class="vimo-small" (click)="deleteTodayEvent(event)">
                  <mat-icon>delete</mat-icon>Delete
                </button>
              }
            </td>
          </ng-container>
          <ng-container matColumnDef="edit">
            <th mat-header-cell *matHeaderCellDef>Edit</th>
            <td mat-cell *matCellDef="let event">
              @if (!actions.isAttendeeCard(event)) {
                <button matButton="outlined" class="vimo-small" (click)="actions.editReScheduleEvent(event)">
                  <mat-icon>edit</mat-icon>Edit
                </button>
              }
            </td>
          </ng-container>
          <ng-container matColumnDef="start">
            <th mat-header-cell *matHeaderCellDef>Start</th>
            <td mat-cell *matCellDef="let event">
              <button matButton="tonal" class="vimo-small" (click)="startEvent(event)">
                {{ actions.isAttendeeCard(event) ? "Join" : "Start" }}
              </button>
              @if (isNarrow.matches && !actions.isAttendeeCard(event)) {
                <event-menu [event]="event" (deleted)="closeWhenEmpty()" />
              }
            </td>
          </ng-container>
          <tr mat-header-row *matHeaderRowDef="displayedColumns"></tr>
          <tr mat-row *matRowDef="let row; columns: displayedColumns"></tr>
        </table>
      </div>
      @if (todayEvent.length > sizes[0]) {
        <mat-paginator
          [length]="todayEvent.length"
          [pageIndex]="pageIndex"
          [pageSize]="pageSize"
          [pageSizeOptions]="sizes"
          (page)="pageIndex = $event.pageIndex; pageSize = $event.pageSize"
        />
      }
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    .rows {
      overflow-x: auto;
    }
    td,
    th {
      white-space: nowrap;
    }
    .mat-mdc-table-sticky {
      background: var(--mat-sys-surface);
    }
    .mat-column-start button {
      vertical-align: middle;
    }
    event-menu {
      display: inline-block;
      vertical-align: middle;
    }
    event-times {
      display: block;
      white-space: nowrap;
    }
    .name {
      min-width: 140px;
      max-width: 360px;
      white-space: normal;
      overflow-wrap: anywhere;
    }
  `,
})
export class TodayEventsTableDialog {
  readonly actions = inject(EventActions);
  readonly #dialog = inject(MatDialogRef);
  /** The dashboard's list, always as it is now. */
  readonly #events = inject<() => EventRecord[]>(MAT_DIALOG_DATA);
  /**
   * A live object: matches is read at every redraw and gives the width as it is then.
   */
  readonly isNarrow = matchMedia("(max-width: 819px)");
  /**
   * The names have to match the matColumnDef entries in the template, and their order here is the
   * order on screen.
   */
  readonly #columns = ["eventname", "time", "link", "delete", "edit", "start"];
  /** The columns on a phone. Times stand below the name, and all actions but the start are in a menu. */
  readonly #fewColumns = ["eventname", "start"];
  /**
   * The smallest size is also the limit above which the paginator appears, since up to 10 events
   * fit on one page of any size.
   */
  readonly sizes = [10, 15, 25] as const;
  /**
   * The paginator's page event sets this and the size together. It may point past the end once the
   * list has shrunk, which page allows for.
   */
  pageIndex = 0;
  pageSize = 10;

  /**
   * Used for both the header row and the data rows, so the two always have the same columns.
   */
  get displayedColumns() {
    return this.isNarrow.matches ? this.#fewColumns : this.#columns;
  }

  get todayEvent() {
    return this.#events();
  }

  get page() {
    // With 21 events and 10 to a page, the last index is 2. When one is deleted it is 1, and a
    // reader on the third page sees events 11 to 20 instead of an empty table. An empty list would
    // give -1, hence the 0.
    const last = Math.max(0, Math.ceil(this.todayEvent.length / this.pageSize) - 1); // or the last page, if the list is shorter
    // Only the reading is limited. The stored pageIndex stays, so the page comes back if the list
    // grows again.
    const first = Math.min(this.pageIndex, last) * this.pageSize;
    return this.todayEvent.slice(first, first + this.pageSize);
  }

  /**
   * Used by the button in the wide table. The menu on narrow screens deletes by itself and reports
   * through its deleted event, so both ways end in closeWhenEmpty. If the deletion doesn't go
   * through, the dialog stays as it is.
   */
  async deleteTodayEvent(event: EventRecord) {
    if (await this.actions.deleteEvent(event)) this.closeWhenEmpty();
  }

  closeWhenEmpty() {
    if (this.todayEvent.length <= 1) this.#dialog.close();
  }

  /**
   * Guests join and hosts start, by the same test that words the button. The dialog closes after
   * the action has finished, whatever it returns, but stays open if it throws.
   */
  async startEvent(event: EventRecord) {
    await (this.actions.isAttendeeCard(event) ? this.actions.joinAsAttendee(event) : this.actions.startEvent(event));
    this.#dialog.close();
  }
}
