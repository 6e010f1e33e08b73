/*
 * Shows the design's elements as rows from studio.layers, with a button that selects the element
 * and, beside it, the switches for hiding and locking. The panel keeps no state: the studio
 * supplies rows, selected id, icons and type names, and takes the clicks. Rows are tracked by
 * element id, so a row keeps its DOM nodes when its element moves in the stack or is replaced by a
 * new object with the same id. An image element is its own sample, while other types get an icon.
 * An empty design shows a hint and leaves out the closing note on stacking.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { LayerSwitches } from "./layer-switches.ts";
import { StreamStudio } from "./stream-studio.ts";

/** All elements of the design, the front one first. */
@Component({
  selector: "layers-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LayerSwitches, MatIcon],
  styles: `
    h3 {
      display: flex;
      justify-content: space-between;
      padding: 18px 0 8px;
      font: var(--mat-sys-title-small);
    }
    li {
      display: flex;
      align-items: center;
      margin-inline: -6px;
      padding-left: 6px;
      border-radius: var(--mat-sys-corner-small);
    }
    li:hover {
      background: var(--mat-sys-surface-container);
    }
    .empty {
      display: grid;
      background: none !important;
    }
    .is-selected {
      background: var(--mat-sys-secondary-container) !important;
    }
    .is-hidden .ss-layer-select {
      opacity: 0.5;
    }
    .ss-layer-select {
      flex: 1;
      display: flex;
      align-items: center;
      gap: 8px;
      min-width: 0;
      min-height: 42px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      text-align: left;
      cursor: pointer;
    }
    .sample {
      flex: none;
      display: grid;
      place-items: center;
      width: 28px;
      height: 28px;
      border-radius: 8px;
      background: var(--mat-sys-surface-container-high);
    }
    img {
      max-width: 100%;
      max-height: 100%;
      border-radius: 6px;
    }
    b {
      display: block;
      font: var(--mat-sys-title-small);
    }
    small,
    p {
      color: var(--mat-sys-on-surface-variant);
      font: 400 0.75rem/1rem var(--vimo-font);
    }
  `,
  template: `
    <h3>
      Layers <span class="count">{{ studio.design.elements.length }}</span>
    </h3>
    <ul aria-label="Layers, the front one first">
      @for (element of studio.layers; track element.id) {
        <li [class.is-selected]="element.id === studio.selectedId" [class.is-hidden]="!element.visible">
          <button
            type="button"
            class="ss-layer-select"
            [attr.aria-label]="'Select ' + element.name"
            [attr.aria-pressed]="element.id === studio.selectedId"
            (click)="studio.select(element.id)"
          >
            <span class="sample">
              @if (element.type === "image") {
                <img alt="" [src]="element.data.src" />
              } @else {
                <mat-icon>{{ studio.typeIcon(element.type) }}</mat-icon>
              }
            </span>
            <span class="grow">
              <b class="cut" [title]="element.name">{{ element.name }}</b>
              <small>{{ studio.typeLabel(element.type) }}{{ element.locked ? ", locked" : "" }}</small>
            </span>
          </button>
          <layer-switches [element]="element" [name]="element.name" />
        </li>
      } @empty {
        <li class="empty">
          <span class="art"><mat-icon>layers</mat-icon></span>
          <b>Your canvas starts here</b>
          <p>Add a title or your logo</p>
        </li>
      }
    </ul>
    @if (studio.design.elements.length) {
      <p>Top layers appear in front of others.</p>
    }
  `,
})
export class LayersPanel {
  /**
   * The template reads two lists from here: design.elements for the count and the closing note,
   * and layers for the rows and the empty hint. Both have to describe the same elements, or the
   * count in the heading would disagree with the rows below it. The selection is compared by id,
   * not by object, so it survives an element being replaced by a changed copy.
   */
  readonly studio = inject(StreamStudio);
}
