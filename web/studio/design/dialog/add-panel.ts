import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { StreamStudio } from "./stream-studio.ts";

/** What a stream design can have. */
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
    small {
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
    </div>
    <input #chooser hidden type="file" accept="image/*" (change)="place(chooser)" />
  `,
})
export class AddPanel {
  readonly studio = inject(StreamStudio);
  @Output() readonly added = new EventEmitter<void>();

  async place(chooser: HTMLInputElement) {
    const file = chooser.files?.[0];
    chooser.value = ""; // the same file can be chosen again
    if (file) await this.studio.placeImage(file, null);
  }
}
