/*
 * Shows the button of three dots and the menu behind it. The lines come from eventLines, and each
 * is asked whether it applies to this event when the menu is drawn. Deleting stands apart from
 * them, as it has work to do afterwards: once the service confirms it, the focus moves on and the
 * parent is told, which then removes the event from its list.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { clock } from "../../core/dates/clock.ts";
import { EventActions } from "./event-actions.ts";
import { eventLines } from "./event-lines.ts";
import { lifeOf } from "./event-times.ts";

/** An event's menu of three dots, with what its host can do. */
@Component({
  selector: "event-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDivider, MatIcon, MatIconButton, MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger],
  template: `
    <button
      matIconButton
      class="vimo-small"
      type="button"
      [matMenuTriggerFor]="menu"
      [attr.aria-label]="'Actions for ' + event.eventName"
    >
      <mat-icon>more_vert</mat-icon>
    </button>
    <mat-menu #menu xPosition="before">
      <ng-template matMenuContent>
        @for (line of lines; track line.caption) {
          @if (line.isShown({ event, isOwn: own, life, isInRoom })) {
            <button mat-menu-item (click)="line.press(event)">
              <mat-icon>{{ line.icon }}</mat-icon>{{ line.caption }}
            </button>
          }
        }
        @if (own) {
          <mat-divider />
          <button mat-menu-item class="vimo-danger" (click)="delete()"><mat-icon>delete</mat-icon>Delete Event</button>
        }
      </ng-template>
    </mat-menu>
  `,
  styles: ":host { flex: none; margin-right: -8px; }",
})
export class EventMenu {
  /**
   * Built once for each menu, in an initializer because eventLines injects its services. Only the
   * conditions are asked again later.
   */
  readonly lines = eventLines();
  readonly #actions = inject(EventActions);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  @Input({ required: true }) event!: EventRecord;
  /**
   * Hosts are the default. A place that shows other people's events has to set it to false, or the
   * menu offers to delete them.
   */
  @Input() own = true;
  @Input() isInRoom = false;
  @Output() readonly deleted = new EventEmitter<EventRecord>();

  /**
   * Read from the clock each time, so the lines change when the event starts or ends while the
   * page is open.
   */
  get life() {
    return lifeOf(this.event, clock.now());
  }

  async delete() {
    // A falsy answer means that nothing was deleted, so the focus stays and the parent hears
    // nothing.
    if (!(await this.#actions.deleteEvent(this.event))) return;
    // Has to come before the emit: a parent may drop the card in answer to it, and the neighbours
    // are then no longer found from here.
    this.#focusNeighbour();
    this.deleted.emit(this.event);
  }

  /** Moves the focus to the next event before this one is deleted. */
  #focusNeighbour() {
    // Relies on the list marking its items as li or role=listitem. Elsewhere, as in a table,
    // nothing is found and the focus stays.
    const place = this.#element.closest("li, [role=listitem]");
    // The last item falls back to the one before it, and a lone item has no neighbour.
    const neighbour = place?.nextElementSibling ?? place?.previousElementSibling;
    neighbour?.querySelector<HTMLElement>("event-menu button")?.focus();
  }
}
