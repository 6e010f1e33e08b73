/*
 * Shows a spinner until it is seen, then fetches the picture through `ChatFileRemote` and swaps in
 * either the picture or a broken-image icon. `imageData` and `isMissing` decide which of the three
 * the template shows.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnDestroy } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { insist } from "../core/insist.ts";
import { untilDestroyed } from "../core/until-destroyed.ts";
import { WhenSeen } from "../core/when-seen.ts";
import { ChatFileRemote } from "./chat-file-remote.ts";
import type { ChatMessage } from "./chat-message.ts";
import { ChatPicture } from "./chat-picture.ts";

/** A picture that somebody sent. It loads when it comes into sight. */
@Component({
  selector: "chat-img",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ChatPicture, MatIcon, MatProgressSpinner, WhenSeen],
  styles: `
    :host {
      display: grid;
      place-items: center;
      height: 12.5rem;
      color: var(--mat-sys-on-surface-variant);
    }
    chat-picture {
      height: 12.5rem;
    }
  `,
  template: `
    @if (imageData) {
      <chat-picture [address]="imageData" [name]="message.fileName ?? 'Picture'" />
    } @else if (isMissing) {
      <mat-icon aria-hidden="false" aria-label="This picture can't be loaded">broken_image</mat-icon>
    } @else {
      <mat-spinner aria-label="Loading the picture" (whenSeen)="load()" />
    }
  `,
})
export class ChatImg implements OnDestroy {
  readonly #files = inject(ChatFileRemote);
  readonly #destroyed = untilDestroyed();
  @Input({ required: true }) message!: ChatMessage;
  imageData = "";
  isMissing = false;
  #loading?: Promise<void>;

  load() {
    // The promise is kept, so being seen again starts no second load, even after a failure.
    this.#loading ??= this.#load();
  }

  async #load() {
    try {
      const picture = await insist(() => this.#files.getImageForEveryOne(this.message), this.#destroyed);
      this.isMissing = !picture.type.startsWith("image/"); // an unknown kind, of unknown size
      // Once destroyed, no address may be made, because `ngOnDestroy` has already run and nothing
      // would release it.
      if (!this.#destroyed.aborted && !this.isMissing) this.imageData = URL.createObjectURL(picture);
    } catch {
      this.isMissing = true;
    }
  }

  ngOnDestroy() {
    // The loaded data may be shared with other messages through the service, but this address was
    // made here, so releasing it leaves theirs working.
    URL.revokeObjectURL(this.imageData);
  }
}
