/*
 * Shows an image element with a button to replace its picture and a panel for its fit and corners.
 * The visible button clicks a hidden file input, whose change event leads to replace, while field
 * changes go to the studio's changeData.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { FieldPanel } from "../../../../core/look/field-panel.ts";
import type { ElementOf } from "../../stream-element.ts";
import { StreamStudio } from "../stream-studio.ts";
import { imageFields } from "./element-fields.ts";

@Component({
  selector: "image-properties",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FieldPanel, MatButton, MatIcon],
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    img {
      max-width: 100%;
      max-height: 120px;
      margin: auto;
      border-radius: 8px;
    }
  `,
  template: `
    <img [src]="element.data.src" [alt]="element.name" />
    <button matButton="tonal" class="vimo-plain" (click)="chooser.click()">
      <mat-icon>upload</mat-icon>Replace image
    </button>
    <input #chooser hidden type="file" accept="image/*" (change)="replace(chooser)" />
    <p class="muted">PNG, JPG, SVG, GIF or WebP · up to 3 MB</p>
    <field-panel
      [fields]="fields"
      [values]="$any(element.data)"
      (changed)="studio.changeData(fields, $event)"
      (left)="studio.history.endStep()"
    />
  `,
})
export class ImageProperties {
  readonly studio = inject(StreamStudio);
  @Input({ required: true }) element!: ElementOf<"image">;
  readonly fields = imageFields;

  async replace(chooser: HTMLInputElement) {
    const file = chooser.files?.[0];
    // Clearing the input lets the same file be chosen again, as the browser would otherwise see no
    // change and fire no event. The file must be taken out first, because clearing also empties
    // the list.
    chooser.value = "";
    if (file) await this.studio.placeImage(file, this.element);
  }
}
