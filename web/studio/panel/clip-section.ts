/*
 * Lists the prepared video clips, puts them on the stage or takes them off, and adds or deletes
 * them. The clips and their isAdded state belong to StudioCanvasService; this component keeps no
 * copy. While studio.hasVideoClip is true, clips that are not in the stream cannot be added, but
 * one that is can still be stopped. The visible add button forwards its click to a hidden file
 * input, whose change event leads to add().
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../core/look/named.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { preparedThings } from "./prepared-things.ts";

/** Video files that can play over the whole stage. */
@Component({
  selector: "clip-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, Named],
  styleUrl: "./panel.css",
  styles: `
    video {
      flex: none;
      width: 64px;
      height: 36px;
      border-radius: 6px;
      background: #000;
      object-fit: cover;
    }
  `,
  template: `
    <ul>
      @for (clip of studio.preparedVideoList; track clip.id) {
        <li [class.on-air]="clip.isAdded">
          <video muted preload="metadata" [src]="clip.src"></video>
          <b class="grow cut" [title]="clip.name">{{ clip.name }}</b>
          <button
            matIconButton
            class="vimo-small"
            [named]="clip.isAdded ? 'Remove from Stream' : 'Add To Stream'"
            [class.vimo-on]="clip.isAdded"
            [disabled]="!clip.isAdded && studio.hasVideoClip"
            (click)="studio.toggleVideoClipToStream(clip)"
          >
            <mat-icon>{{ clip.isAdded ? "stop_circle" : "play_circle" }}</mat-icon>
          </button>
          <button matIconButton class="vimo-small" named="Delete Video" (click)="deleteClip(clip.id)">
            <mat-icon>delete</mat-icon>
          </button>
        </li>
      }
    </ul>
    <button matButton="tonal" class="vimo-plain wide" (click)="chooser.click()">
      <mat-icon>add</mat-icon>Add a video clip
    </button>
    <input #chooser hidden type="file" accept="video/*,.mkv" aria-label="Add a video clip" (change)="add(chooser)" />
  `,
})
export class ClipSection {
  readonly studio = inject(StudioCanvasService);
  readonly #prepared = preparedThings();

  async deleteClip(id: number) {
    // A no, or a closed dialog that does not count as a yes, leaves the clip in the list.
    if (await this.#prepared.mayDelete("video")) this.studio.deleteVideoClip(id);
  }

  add(chooser: HTMLInputElement) {
    // Takes the first file; the input has no multiple attribute. Without a choice this is
    // undefined and nothing is added.
    const file = chooser.files?.[0];
    // The file has to be read before the value is cleared below, because clearing empties the
    // input's file list.
    if (file) this.studio.addVideoToPreparedList(file);
    chooser.value = ""; // the same file can be chosen again
  }
}
