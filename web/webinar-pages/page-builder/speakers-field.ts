/*
 * Edits the people of a speakers block and prepares their portraits. Each edit builds a new list,
 * hands it to PageEditor and then emits `grew`, as the block may need another height. A portrait
 * comes from a chosen file or from the stored picture, passes through the crop dialog and is held
 * as a PNG whose address becomes the avatar. People have no id and are known by their place in the
 * list, which matters wherever the code waits.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { firstValueFrom } from "rxjs";
import type { BlockOf, Speaker } from "../../../protocol/webinar/registration-page.ts";
import { AppState } from "../../core/app-state.ts";
import type { ImageCropData, ImageCropResult } from "../../core/dialogs/image-crop-dialog.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { Named } from "../../core/look/named.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { MediaAddress, mediaAddress } from "../files/media-address.ts";
import { PageEditor } from "./page-editor.ts";

/** The people of a block: name, role and a round portrait. */
@Component({
  selector: "speakers-field",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatFormFieldModule, MatIcon, MatIconButton, MatInput, MediaAddress, Named],
  styles: `
    :host,
    ul {
      display: grid;
      gap: 8px;
    }
    li {
      display: flex;
      gap: 10px;
      padding: 10px;
      border-radius: var(--mat-sys-corner-small);
      background: var(--mat-sys-surface-container-low);
    }
    .portrait {
      position: relative;
      flex: none;
    }
    .portrait > :first-child {
      display: grid;
      place-items: center;
      width: 56px;
      height: 56px;
      padding: 0;
      overflow: hidden;
      border: 0;
      border-radius: 50%;
      background: var(--mat-sys-surface-container-high);
      cursor: pointer;
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    .adjust {
      position: absolute;
      top: 36px;
      left: 32px;
      background: var(--mat-sys-surface);
    }
    .texts {
      flex: 1;
      display: grid;
      gap: 6px;
      min-width: 0;
    }
  `,
  template: `
    <b>People</b>
    <ul>
      @for (speaker of speakers; track $index) {
        <li>
          <div class="portrait">
            <button type="button" named="Click to upload/change speaker profile picture" (click)="chooser.click()">
              @if (speaker.avatar) {
                <img alt="Speaker profile picture" [src]="speaker.avatar | media" />
              } @else {
                <mat-icon>add_a_photo</mat-icon>
              }
            </button>
            @if (speaker.avatar) {
              <button
                matIconButton
                type="button"
                class="vimo-small adjust"
                named="Adjust speaker profile picture"
                (click)="openSpeakerCropModal($index)"
              >
                <mat-icon>crop</mat-icon>
              </button>
            }
            <input
              #chooser
              hidden
              type="file"
              accept="image/png, image/jpeg, image/jpg"
              (change)="crop($index, chooser.files?.[0]); chooser.value = ''"
            />
          </div>
          <div class="texts">
            <mat-form-field>
              <input
                #name
                matInput
                aria-label="Name"
                placeholder="Name"
                [value]="speaker.name"
                (input)="change($index, { name: name.value })"
              />
            </mat-form-field>
            <mat-form-field>
              <input
                #role
                matInput
                aria-label="Role"
                placeholder="Role"
                [value]="speaker.role"
                (input)="change($index, { role: role.value })"
              />
            </mat-form-field>
          </div>
          <button
            matIconButton
            type="button"
            class="vimo-small"
            named="Remove this speaker"
            (click)="removeSpeaker($index)"
          >
            <mat-icon>close</mat-icon>
          </button>
        </li>
      }
    </ul>
    <button matButton type="button" (click)="addSpeaker()"><mat-icon>person_add</mat-icon>Add speaker</button>
  `,
})
export class SpeakersField {
  readonly #editor = inject(PageEditor);
  readonly #dialog = inject(MatDialog);
  readonly #appState = inject(AppState);
  readonly #toast = inject(ToastService);
  @Input({ required: true }) block!: BlockOf<"speakers">;
  @Output() readonly grew = new EventEmitter<void>();

  get speakers() {
    // A block without a list counts as one without people, so the other methods needn't check.
    return this.block.data.speakers ?? [];
  }

  addSpeaker() {
    this.#set([...this.speakers, { name: "", role: "", avatar: "" }]);
  }

  removeSpeaker(at: number) {
    // Compares places, not values, because two people can have the same texts, for example two
    // newly added empty ones.
    this.#set(this.speakers.filter((_, index) => index !== at));
  }

  change(at: number, fields: Partial<Speaker>) {
    // Only the person at this place becomes a new object; the others keep theirs, and
    // `openSpeakerCropModal` relies on that to notice a change.
    const speakers = this.speakers.map((speaker, index) => (index === at ? { ...speaker, ...fields } : speaker));
    // Typing the first person's name gives "name 0 of" and the block's id, so it is one step for
    // undo, separate from the role or from another person.
    this.#set(speakers, `${Object.keys(fields).join(" ")} ${String(at)} of ${this.block.id}`);
  }

  /** Opens the stored portrait to crop it again. */
  async openSpeakerCropModal(at: number) {
    const speaker = this.speakers[at];
    const address = speaker?.avatar ?? "";
    // A portrait that the wizard still holds needs no request; otherwise the stored one is
    // fetched.
    const held = this.#editor.parent.files.fileAt(address);
    try {
      const stored = held ?? (await (await fetch(mediaAddress(address, this.#appState.RestUrl))).blob());
      // Compares objects, so an edit of this person during the load ends it too, not just a
      // removal that moved someone else here.
      if (this.speakers[at] !== speaker) return; // this place is another one's by now
      // Awaited inside the `try`, so that a failure while cropping also reaches the message below.
      await this.crop(at, new File([stored], "portrait.png", { type: stored.type }));
    } catch {
      this.#toast.toast("This picture can't be changed. Please upload it again", ToastKind.Danger, 5000);
    }
  }

  async crop(at: number, file: File | undefined) {
    // The input has no first file if the choice was left empty.
    if (!file) return;
    // Loaded on first use, so the tab doesn't carry the dialog's code from the start.
    const { ImageCropDialogComponent } = await import("../../core/dialogs/image-crop-dialog.ts");
    // A fixed id makes an open dialog findable. Material refuses to open a second one with the
    // same id, so a repeated press has to stop before that.
    const id = "speaker-portrait";
    if (this.#dialog.getDialogById(id)) return; // pressed again while its code came
    // The dialog takes its picture in the shape of a file input's change event, so the file is
    // wrapped to look like one.
    const data: ImageCropData = { image: { target: { files: [file] } } };
    const dialog = openDialog<unknown, ImageCropData, ImageCropResult>(this.#dialog, ImageCropDialogComponent, {
      id,
      data,
    });
    // `firstValueFrom` rejects if the stream ends without a value. The default turns that into
    // undefined, which counts as cancelled like any close without a result.
    const result = await firstValueFrom(dialog.afterClosed(), { defaultValue: undefined });
    if (!result) return;
    // The dialog returns bare base64. Fetching it as a data URL lets the browser decode it into a
    // blob.
    const picture = await (await fetch(`data:image/png;base64,${result.croppedImage}`)).blob();
    // Names count from one, so the person at place 0 gets "speaker-1.png".
    const portrait = new File([picture], `speaker-${String(at + 1)}.png`, { type: "image/png" });
    this.change(at, { avatar: this.#editor.parent.files.hold(portrait, this.speakers[at]?.avatar) });
    // Two crops of the same portrait would share the name "avatar 0 of" and the block's id, and be
    // undone together. Ending the step keeps each one separate.
    this.#editor.history.endStep();
  }

  #set(speakers: Speaker[], change: string | null = null) {
    // All edits of the list end here. Adding and removing pass no name, while changes to a person
    // do. The event comes after the change, so a listener finds the new list in the page.
    this.#editor.changeData(this.block.id, { speakers }, change);
    this.grew.emit();
  }
}
