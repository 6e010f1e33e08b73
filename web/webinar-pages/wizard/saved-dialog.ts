/*
 * Shows a webinar that has just been saved, with its banner, name and days, and offers its link to
 * copy or share. Everything comes from the dialog data and is read once on opening. Copying takes
 * the bare link, while both ways of sharing use one invitation text with the link inside. Sharing
 * falls back to copying where the browser has no share dialog.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import {
  MAT_DIALOG_DATA,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { CopyService } from "../../core/copy-service.ts";
import { Named } from "../../core/look/named.ts";
import { HereOnly } from "../../core/navigation/here-only.ts";

/**
 * The caller prepares all of it: `days` is ready text, and nothing here formats or checks a value.
 */
export interface SavedData {
  /**
   * Chooses between the "created" and the "updated" words.
   */
  isNew: boolean;
  name: string;
  /** The days on which it takes place. */
  days: string;
  /**
   * Used as the address of the picture.
   */
  banner: string;
  link: string;
}

/**
 * Both sets have the same three keys, because the template reads them without knowing which one it
 * got.
 */
const words = {
  created: {
    title: "Webinar created",
    heading: "Your webinar is ready",
    text: "Share its link with the people you want to invite.",
  },
  updated: {
    title: "Update Complete",
    heading: "Event Updated Successfully",
    text: "Your webinar details have been updated. Any changes to emails or registration forms are now live.",
  },
};

/** What the host gets of a saved webinar: its link to share. */
@Component({
  selector: "saved-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    HereOnly,
    MatButton,
    MatDialogActions,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    Named,
  ],
  template: `
    <h2 mat-dialog-title>{{ words.title }}</h2>
    <mat-dialog-content>
      <p class="done"><mat-icon class="fill" aria-hidden="true">check_circle</mat-icon>{{ words.heading }}</p>
      <p class="muted">{{ words.text }}</p>
      <div class="card event">
        <img alt="" [src]="data.banner" />
        <div class="grow">
          <b class="cut">{{ data.name || "Webinar Title" }}</b>
          <span class="muted">{{ data.days }}</span>
        </div>
      </div>
      <mat-form-field class="vimo-well">
        <mat-label>Event Link</mat-label>
        <input matInput readonly [value]="data.link" />
        <button matIconButton matIconSuffix type="button" named="Copy link" (click)="copyLink()">
          <mat-icon>content_copy</mat-icon>
        </button>
      </mat-form-field>
      <here-only />
      <div class="share">
        <button matButton="tonal" class="vimo-plain" type="button" (click)="shareToWhatsApp()">
          <mat-icon>chat_bubble</mat-icon>WhatsApp
        </button>
        <button matButton="tonal" class="vimo-plain" type="button" (click)="nativeShare()">
          <mat-icon>share</mat-icon>Share Link
        </button>
      </div>
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton="filled" type="button" mat-dialog-close>Done</button>
    </mat-dialog-actions>
    <button matIconButton mat-dialog-close type="button" aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    mat-dialog-content {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vimo-space-3);
    }
    .done {
      --vimo-icon: 24px;
      display: flex;
      align-items: center;
      gap: 8px;
      font: var(--mat-sys-title-medium);
    }
    .done mat-icon {
      color: var(--vimo-success);
    }
    .event {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: 10px;
    }
    .event b {
      display: block;
    }
    img {
      width: 112px;
      aspect-ratio: 16 / 9;
      object-fit: cover;
      border-radius: var(--mat-sys-corner-small);
    }
    .share {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 8px;
    }
  `,
})
export class SavedDialog {
  readonly data = inject<SavedData>(MAT_DIALOG_DATA);
  readonly #copying = inject(CopyService);
  /**
   * Inside the class this name means the chosen set, and the template reads this field, not the
   * constant above.
   */
  readonly words = this.data.isNew ? words.created : words.updated;
  /**
   * The link stands at the end, after a space, so that no punctuation can become part of it.
   */
  readonly #message = `You are invited to my webinar ${this.data.name}. To reserve your spot and for more information: ${this.data.link}`;

  copyLink() {
    return this.#copying.copy(this.data.link, "Link copied");
  }

  shareToWhatsApp() {
    // Encoding keeps the whole text in one parameter. A webinar called "Q&A" becomes "Q%26A"; left
    // as it is, the "&" would end the text there and lose the link. "noopener" gives the new page
    // no hold on this one.
    window.open(`https://wa.me/?text=${encodeURIComponent(this.#message)}`, "_blank", "noopener");
  }

  /** Shares the link by the system's own dialog, if there is one. */
  async nativeShare() {
    // Some browsers have no share function, and the button then copies the link, with the same
    // message as the copy button.
    if (!("share" in navigator)) return this.copyLink();
    const { name: title, link: url } = this.data;
    // Nothing is awaited before this call, since browsers allow sharing only as the direct result
    // of a press. The promise also rejects if the host closes the system's dialog, which is no
    // failure, so it is logged and not shown.
    await navigator.share({ title, text: this.#message, url }).catch((error: unknown) => {
      console.log("Not shared:", error);
    });
  }
}
