/*
 * Lets the user set the colour and the image behind the people. Both live in the studio service,
 * from which the template reads them, so a change there shows here without a copy to keep in step.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { FieldPanel, type PanelField } from "../../core/look/field-panel.ts";
import { Named } from "../../core/look/named.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { PictureChooser } from "./picture-chooser.ts";
import { preparedThings } from "./prepared-things.ts";

/** Chooses what is behind the people. */
@Component({
  selector: "background-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FieldPanel, MatIcon, MatIconButton, Named, PictureChooser],
  styleUrl: "./panel.css",
  styles: `
    img {
      flex: none;
      width: 64px;
      height: 36px;
      border-radius: 6px;
      object-fit: cover;
    }
  `,
  template: `
    <field-panel
      [fields]="fields"
      [values]="{ colour: studio.backgroundColor }"
      (changed)="studio.updateBackgroundColor($any($event.value))"
    />
    @if (studio.backgroundFile; as picture) {
      <ul>
        <li>
          <img alt="" [src]="picture.url" />
          <b class="grow cut" [title]="picture.name">{{ picture.name }}</b>
          <button matIconButton class="vimo-small" named="Remove" (click)="removePicture()">
            <mat-icon>delete</mat-icon>
          </button>
        </li>
      </ul>
    }
    <picture-chooser label="Add a background image" [add]="addPicture" />
  `,
})
export class BackgroundSection {
  readonly studio = inject(StudioCanvasService);
  /**
   * The key must be the same as in the template's `values`, where the panel gets the present
   * colour.
   */
  readonly fields: PanelField[] = [{ key: "colour", label: "Background Color", kind: "colour" }];
  readonly #prepared = preparedThings();
  /**
   * An arrow function, as the template hands it to the chooser as a value, and a plain method
   * would lose its `this` there.
   */
  readonly addPicture = (file: File) => this.studio.setBackgroundFile(file);

  async removePicture() {
    // The image stays unless the answer is yes. The answer may take a while, so nothing is removed
    // before it.
    if (await this.#prepared.mayDelete("background")) this.studio.removeBackgroundFile();
  }
}
