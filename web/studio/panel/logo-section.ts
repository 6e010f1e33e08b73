/*
 * Shows the prepared logos as tiles, with actions for the selected one and for the position of
 * logos on the stage. A click on a tile selects it by its index in preparedLogoList, while
 * deletion goes by the logo's id. Being selected and being in the stream are separate states, so a
 * tile can show either or both. Position editing depends on studio.logos rather than on the
 * selection, and its button turns into Save Position while editing.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { PictureChooser } from "./picture-chooser.ts";
import { preparedThings } from "./prepared-things.ts";

/** The logos of the look: chosen here, moved on the stage. */
@Component({
  selector: "logo-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, PictureChooser],
  styleUrls: ["./panel.css", "./logo-section.css"],
  template: `
    <ul class="logos">
      @for (logo of studio.preparedLogoList; track logo.id) {
        <li>
          <button
            type="button"
            class="logo"
            [class.active-select]="$index === studio.selectedLogoIndex"
            [class.on-air]="logo.isAdded"
            [attr.aria-label]="logo.name + (logo.isAdded ? ', in the stream' : '')"
            [attr.aria-pressed]="$index === studio.selectedLogoIndex"
            (click)="studio.selectLogoFromPreparedList($index)"
          >
            <img alt="" [src]="logo.url" />
          </button>
        </li>
      }
      <li><picture-chooser label="Add a logo" [isTile]="true" [add]="addLogo" /></li>
    </ul>
    @if (studio.selectedLogo; as logo) {
      <div class="actions">
        <button matButton="tonal" class="vimo-small" (click)="studio.toggleLogoToStream(logo)">
          <mat-icon>{{ logo.isAdded ? "remove_from_queue" : "add_to_queue" }}</mat-icon>{{
            logo.isAdded ? "Remove From Stream" : "Add To Stream"
          }}
        </button>
        <button matButton class="vimo-small vimo-danger" (click)="deleteLogo(logo.id)">Delete</button>
      </div>
    }
    @if (studio.isLogoInEditMode) {
      <button matButton="filled" class="wide" (click)="studio.saveLogoPosition()">Save Position</button>
    } @else if (studio.logos.length) {
      <button matButton="tonal" class="vimo-plain wide" (click)="studio.editLogoPosition()">
        <mat-icon>open_with</mat-icon>Edit Position
      </button>
    }
  `,
})
export class LogoSection {
  readonly studio = inject(StudioCanvasService);
  readonly #prepared = preparedThings();
  /**
   * An arrow function, because PictureChooser calls it as its own add property and a method would
   * then get the chooser as this. The promise is returned so that the chooser can stay busy until
   * it settles and show the message of a rejection.
   */
  readonly addLogo = (file: File) => this.studio.addLogoToPreparedList(file);

  async deleteLogo(id: number) {
    // The delete call follows the answer, so the logo stays selected and usable while the question
    // is open.
    if (await this.#prepared.mayDelete("logo")) this.studio.deleteLogoFromPreparedList(id);
  }
}
