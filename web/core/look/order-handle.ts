import { CdkDrag, type CdkDragDrop, CdkDragHandle } from "@angular/cdk/drag-drop";
import { ApplicationRef, ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatMenuModule } from "@angular/material/menu";

/** Moves a row of a `cdkDropList`: by dragging, by the arrow keys, or by the menu that a press opens. */
@Component({
  selector: "order-handle",
  changeDetection: ChangeDetectionStrategy.Eager,
  hostDirectives: [CdkDragHandle],
  imports: [MatIcon, MatMenuModule],
  template: `
    <button
      type="button"
      [attr.aria-label]="'Move ' + what"
      [matMenuTriggerFor]="ways"
      (keydown.arrowUp)="move(-1, $event)"
      (keydown.arrowDown)="move(1, $event)"
    >
      <mat-icon>drag_indicator</mat-icon>
    </button>
    <mat-menu #ways="matMenu">
      <ng-template matMenuContent>
        <button mat-menu-item [disabled]="!canMove(-1)" (click)="move(-1)">
          <mat-icon>arrow_upward</mat-icon>Move up
        </button>
        <button mat-menu-item [disabled]="!canMove(1)" (click)="move(1)">
          <mat-icon>arrow_downward</mat-icon>Move down
        </button>
      </ng-template>
    </mat-menu>
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      color: var(--mat-sys-on-surface-variant);
    }
    button:not([mat-menu-item]) {
      display: grid;
      place-items: center;
      min-width: 24px;
      min-height: 24px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      cursor: grab;
    }
  `,
})
export class OrderHandle {
  readonly #row = inject(CdkDrag);
  readonly #page = inject(ApplicationRef);
  /** The row's name. */
  @Input({ required: true }) what = "";

  get #rows() {
    return this.#row.dropContainer.getSortedItems();
  }

  canMove(way: number) {
    return this.#rows[this.#rows.indexOf(this.#row) + way] !== undefined;
  }

  /** Tells the list of a move as of a drag. The moved row keeps the focus, even if the rows are drawn anew. */
  move(way: number, key?: Event) {
    key?.preventDefault();
    if (!this.canMove(way)) return;
    const previousIndex = this.#rows.indexOf(this.#row);
    const currentIndex = previousIndex + way;
    const list = this.#row.dropContainer;
    list.dropped.emit({
      previousIndex,
      currentIndex,
      container: list,
      previousContainer: list,
    } as CdkDragDrop<unknown>);
    const focus = () => {
      const row = list.getSortedItems()[currentIndex]?.getRootElement();
      row?.querySelector<HTMLElement>("order-handle button")?.focus();
    };
    if (!key)
      setTimeout(focus); // after the menu has given back the focus
    else {
      this.#page.tick(); // at once, so that the next key finds the row at its new place
      focus();
    }
  }
}
