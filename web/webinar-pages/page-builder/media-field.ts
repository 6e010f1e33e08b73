/*
 * Takes a picture or a film from the file chooser or a drop and hands it on through picked. Each
 * way in ends in take, which checks a film at once and has a picture made smaller. The event
 * carries a promise, so a listener hears of a picture while it is still being worked on. A refused
 * film emits nothing, whereas a picture that fails resolves to null, and both leave a message in
 * problem. The source shown comes from the parent and isn't changed here.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  Output,
  viewChild,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { mediaLimits } from "../../../protocol/rest/event-design-calls.ts";
import { smallerPicture } from "../../core/smaller-picture.ts";
import { MediaAddress } from "../files/media-address.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";

/** A picked file, or null if it can't be shown. Decide at once what it is for, as another block may be open later. */
export type PickedMedia = Promise<Media | null>;
interface Media {
  file: File;
  /** A picture's width. */
  width: number;
  /**
   * A film has 0 for both sizes, as only pictures are measured.
   */
  height: number;
}

/** A place for a picture or a film: chosen, dropped, replaced, removed. */
@Component({
  selector: "media-field",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MediaAddress],
  styles: `
    :host {
      display: grid;
      gap: 8px;
    }
    .zone {
      display: grid;
      justify-items: center;
      gap: 4px;
      padding: 20px 12px;
      border: 2px dashed var(--mat-sys-outline-variant);
      border-radius: var(--mat-sys-corner-small);
      background: none;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-label-medium);
      cursor: pointer;
    }
    .zone:hover,
    .over {
      border-color: var(--mat-sys-primary);
    }
    img {
      display: block;
      max-width: 100%;
      max-height: 140px;
      margin: 0 auto;
      border-radius: var(--mat-sys-corner-small);
      object-fit: contain;
    }
    .buttons {
      display: flex;
      gap: 8px;
    }
  `,
  template: `
    @if (source) {
      @if (isVideo) {
        <p class="cut"><mat-icon>movie</mat-icon> {{ fileName || "Your film" }}</p>
      } @else {
        <img alt="" [src]="source | media" />
      }
      <div class="buttons">
        <button matButton="tonal" type="button" class="vimo-small" (click)="chooser.click()">Change</button>
        <button matButton type="button" class="vimo-small" (click)="removed.emit()">Remove</button>
      </div>
    } @else {
      <button
        type="button"
        class="zone"
        [class.over]="isOver"
        (click)="chooser.click()"
        (dragover)="isOver = true; $event.preventDefault()"
        (dragleave)="isOver = false"
        (drop)="drop($event)"
      >
        <mat-icon>cloud_upload</mat-icon>
        {{ isVideo ? "Upload an MP4 film, up to " + most + " MB" : "Upload Image" }}
      </button>
    }
    <input
      #chooser
      hidden
      type="file"
      [accept]="isVideo ? '.mp4,video/mp4' : 'image/png, image/jpeg, image/webp, image/gif'"
      (change)="take(chooser.files?.[0]); chooser.value = ''"
    />
    @if (problem) {
      <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
    }
  `,
})
export class MediaField {
  readonly #wizard = inject(WebinarWizard);
  @Input() source: string | null | undefined = "";
  @Input() isVideo = false;
  @Input() fileName: string | undefined = "";
  @Output() readonly picked = new EventEmitter<PickedMedia>();
  @Output() readonly removed = new EventEmitter<void>();
  /**
   * Limits films here and is also passed on, in bytes, when a picture is made smaller.
   */
  readonly most = mediaLimits.fileMegabytes;
  readonly chooser = viewChild.required<ElementRef<HTMLInputElement>>("chooser");
  problem = "";
  isOver = false;

  /** Opens the choice of a file, as a press on the field does. */
  choose() {
    this.chooser().nativeElement.click();
  }

  /**
   * Without preventDefault the browser would open the dropped file itself. A drop isn't followed
   * by dragleave, so the highlight has to be cleared here. Of several files only the first is
   * taken.
   */
  drop(event: DragEvent) {
    event.preventDefault();
    this.isOver = false;
    this.take(event.dataTransfer?.files[0]);
  }

  /**
   * The old message goes first, even if no file follows, as when something other than a file is
   * dropped.
   */
  take(file: File | undefined) {
    this.problem = "";
    if (!file) return;
    if (this.isVideo) {
      // The chooser's accept attribute doesn't hold for drops, so the type is checked here as
      // well. A megabyte counts as 1024 × 1024 bytes, and a film of exactly the limit passes.
      if (file.type !== "video/mp4") this.problem = "Only .mp4 video files are supported.";
      else if (file.size > this.most * 1024 ** 2)
        this.problem = `This film is larger than ${String(this.most)} MB. Make it shorter`;
      else this.picked.emit(Promise.resolve({ file, width: 0, height: 0 }));
      return;
    }
    const picture = this.#pictureOf(file);
    // Emitted before the picture is ready, so that the listener can note at once which block it is
    // for. The wizard's files get the same promise, so the work is done once.
    this.picked.emit(picture);
    this.#wizard.files.expect(picture);
  }

  /**
   * Failures end as null and never as a rejection, so whoever awaits the promise only has to check
   * for null.
   */
  async #pictureOf(file: File) {
    try {
      const { file: smaller, width, height } = await smallerPicture(file, 2048, "image/png", this.most * 1024 ** 2);
      // The name stays that of the picked file, but the type is taken from the result, as making
      // it smaller may have changed the format.
      return { file: new File([smaller], file.name, { type: smaller.type }), width, height };
    } catch {
      this.problem = `${file.name} can't be shown. Choose a JPG or PNG picture`;
      return null;
    }
  }
}
