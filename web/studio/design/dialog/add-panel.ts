/*
 * Offers the kinds of elements as buttons and leaves the adding to the shared `StreamStudio`.
 * Text, badge, HTML and animated overlays are added right in the click, after which `added` is
 * emitted. An image takes a longer way: its button clicks the hidden file input, whose `change`
 * event calls `place` with the input itself, and the chosen file goes on to the studio.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { overlayKindOptions } from "../cards/overlay-cards.ts";
import { StreamStudio } from "./stream-studio.ts";

/** The list of elements that can be added. */
@Component({
  selector: "add-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  styles: `
    h3 {
      padding-bottom: 8px;
      font: var(--mat-sys-title-small);
    }
    .tiles {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 6px;
    }
    .tiles button {
      display: grid;
      grid-template-columns: auto 1fr;
      align-items: center;
      align-content: start;
      gap: 2px 8px;
      padding: 8px 10px;
      border: 0;
      border-radius: var(--mat-sys-corner-small);
      background: var(--mat-sys-surface-container);
      color: inherit;
      font: var(--mat-sys-title-small);
      text-align: left;
      cursor: pointer;
    }
    button:hover {
      background: var(--mat-sys-surface-container-high);
    }
    .tiles mat-icon {
      color: var(--mat-sys-primary);
    }
    summary {
      display: flex;
      justify-content: space-between;
      padding: 18px 0 6px;
      font: var(--mat-sys-title-small);
      list-style: none;
      cursor: pointer;
    }
    details button {
      display: flex;
      align-items: center;
      gap: 10px;
      width: calc(100% + 12px);
      margin-inline: -6px;
      padding: 4px 6px;
      border: 0;
      border-radius: var(--mat-sys-corner-small);
      background: none;
      color: inherit;
      font: var(--mat-sys-title-small);
      line-height: 1rem;
      text-align: left;
      cursor: pointer;
    }
    .sign {
      display: grid;
      place-items: center;
      width: 28px;
      height: 28px;
      border-radius: 9px;
      color: #fff;
      --vimo-icon: 18px;
    }
    .subscribe {
      background: #e5303c;
    }
    .like {
      background: #2f6bff;
    }
    .social {
      background: #b93fb0;
    }
    .speaker {
      background: #13806c;
    }
    .starting {
      background: #15595f;
    }
    .breaking {
      background: #b3161f;
    }
    small {
      display: block;
      grid-column: span 2;
      color: var(--mat-sys-on-surface-variant);
      font: 400 0.75rem/1rem var(--vimo-font);
    }
  `,
  template: `
    <h3>Add to stream</h3>
    <div class="tiles">
      <button type="button" (click)="studio.addText(); added.emit()">
        <mat-icon>title</mat-icon>Text<small>Titles & captions</small>
      </button>
      <button type="button" (click)="chooser.click()">
        <mat-icon>image</mat-icon>Image<small>Logos & graphics</small>
      </button>
      <button type="button" (click)="studio.addBadge(); added.emit()">
        <mat-icon>verified</mat-icon>Badge<small>Status marks</small>
      </button>
      <button type="button" (click)="studio.addHtml(); added.emit()">
        <mat-icon>code</mat-icon>HTML<small>Custom overlays</small>
      </button>
    </div>
    <details open>
      <summary>
        Animated overlays <span class="count">{{ cards.length }}</span>
      </summary>
      @for (card of cards; track card.id) {
        <button
          type="button"
          [attr.aria-label]="'Add ' + card.name + ' animated overlay'"
          (click)="studio.addAnimatedOverlay(card); added.emit()"
        >
          <span [class]="'sign ' + card.id"
            ><mat-icon class="fill">{{ card.icon }}</mat-icon></span
          >
          <span
            >{{ card.name }}<small>{{ card.description }}</small></span
          >
        </button>
      }
    </details>
    <input #chooser hidden type="file" accept="image/*" (change)="place(chooser)" />
  `,
})
export class AddPanel {
  /**
   * The template uses a card's `id` in two ways: to track the rows, so it must be unique, and as a
   * class next to `sign`, which picks the colour behind the white icon. A card without a matching
   * rule in the styles gets no background.
   */
  readonly cards = overlayKindOptions;
  /**
   * Not a `#` field, because the template calls it and Angular's templates can't reach those.
   */
  readonly studio = inject(StreamStudio);
  /**
   * Tells the parent that a button has added something. It carries no value; the new element is to
   * be found through the studio.
   */
  @Output() readonly added = new EventEmitter<void>();

  /**
   * Takes the input from the template instead of looking it up.
   */
  async place(chooser: HTMLInputElement) {
    // The file has to be read before the next line, since clearing the value also empties `files`.
    // It is undefined if nothing was chosen.
    const file = chooser.files?.[0];
    chooser.value = ""; // the same file can be chosen again
    // The input's `accept` only narrows the file dialog, so another kind of file can still arrive
    // here. The studio refuses it and puts the reason into its `error`.
    if (file) await this.studio.placeImage(file, null);
  }
}
