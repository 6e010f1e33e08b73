/*
 * Shows one picture in a dialog, shrunk where needed to at most 92% of the window's height and 94%
 * of its width, with a button that closes the dialog. Whoever opens it hands over a `ShownPicture`
 * as the dialog's data, from which the template takes the image's source and description.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogClose } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";

export interface ShownPicture {
  address: string;
  /**
   * Becomes the image's alternative text, which screen readers speak.
   */
  name: string;
}

/** A picture of a chat, as large as the window lets it be. */
@Component({
  selector: "picture-view",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogClose, MatIcon, MatIconButton],
  template: `
    <img [src]="picture.address" [alt]="picture.name" />
    <button matIconButton mat-dialog-close class="vimo-plain" aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      min-width: 200px;
      height: 100%;
      min-height: 120px;
    }
    img {
      max-width: min(100%, 94vw);
      max-height: 92vh;
    }
    button {
      background: var(--vimo-tile-chip);
      color: var(--vimo-on-tile-chip);
    }
  `,
})
export class PictureView {
  /**
   * The type is merely asserted here, so the opener has to pass this shape.
   */
  readonly picture = inject<ShownPicture>(MAT_DIALOG_DATA);
}
