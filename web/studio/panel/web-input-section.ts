/*
 * Lists web input sources with their state, lets the user add them to the stream, remove or delete
 * them, and has a form for a new address. The typed address and its error text are kept in
 * StudioCanvasService, not here, so submitting passes no argument: the service reads
 * webInputSourceURL itself. Cancel asks the service to clear the address. A source counts as on
 * air in the list when it is added and has no problem; with a problem, its text appears below the
 * name, while the button still offers removal.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { Named } from "../../core/look/named.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { preparedThings } from "./prepared-things.ts";

/** Live pictures from streamers on the web. */
@Component({
  selector: "web-input-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatFormFieldModule, MatIcon, MatIconButton, MatInput, Named],
  styleUrl: "./panel.css",
  template: `
    <ul>
      @for (source of studio.webInputSourcesList; track source.id) {
        <li [class.on-air]="source.isAdded && !source.problem">
          <span class="grow">
            <b class="cut" [title]="source.name">{{ source.name }}</b>
            @if (source.problem) {
              <small role="status">{{ source.problem }}</small>
            }
          </span>
          <button
            matIconButton
            class="vimo-small"
            [named]="source.isAdded ? 'Remove From Stream' : 'Add To Stream'"
            [class.vimo-on]="source.isAdded"
            (click)="
              source.isAdded
                ? studio.removeWebInputSourceFromStream(source.id)
                : studio.addWebInputSourceToStream(source.id)
            "
          >
            <mat-icon>{{ source.isAdded ? "remove_from_queue" : "add_to_queue" }}</mat-icon>
          </button>
          <button matIconButton class="vimo-small" named="Delete Video" (click)="deleteSource(source.id)">
            <mat-icon>delete</mat-icon>
          </button>
        </li>
      }
    </ul>
    <form (ngSubmit)="studio.addWebInputSourceToPreparedList()">
      <mat-form-field>
        <input
          matInput
          name="address"
          inputmode="url"
          autocomplete="off"
          aria-label="Address of a web input"
          placeholder="Enter your web input source link here."
          [ngModel]="studio.webInputSourceURL"
          (ngModelChange)="studio.webInputSourceURL = $event"
        />
      </mat-form-field>
      @if (studio.webInputSourceURLError) {
        <p class="refused" role="alert">{{ studio.webInputSourceURLError }}</p>
      }
      <div class="actions end">
        <button matButton type="button" class="vimo-small" (click)="studio.clearWebInputSourceURL()">Cancel</button>
        <button matButton="tonal" class="vimo-small">Save</button>
      </div>
    </form>
  `,
})
export class WebInputSection {
  /**
   * The list, the address and the error are all read from here, so this component has no state of
   * its own that could differ from the service's.
   */
  readonly studio = inject(StudioCanvasService);
  readonly #prepared = preparedThings();

  /**
   * Called with the id from the row. It can also be used for a source that is in the stream, since
   * the delete button is not disabled then.
   */
  async deleteSource(id: number) {
    // Uses the same "video" question as the clips do. The source stays until the answer is a yes.
    if (await this.#prepared.mayDelete("video")) this.studio.deleteWebInputSource(id);
  }
}
