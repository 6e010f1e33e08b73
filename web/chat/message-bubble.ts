/*
 * Draws one chat message as text with links, a GIF, a picture or a plain file, depending on its
 * kind. Text is cut into pieces by findUrlLink and bound as text content, so markup in a message
 * appears as the characters that were typed. Everything but text also gets a row with a name and a
 * download button, which saves the file under that same name.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { isGif, isText } from "../../protocol/room/chat.ts";
import { download } from "../core/export/download.ts";
import { FileName } from "../core/look/file-name.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { ChatFileRemote } from "./chat-file-remote.ts";
import { ChatImg } from "./chat-img.ts";
import { type ChatMessage, isPicture } from "./chat-message.ts";
import { ChatPicture } from "./chat-picture.ts";
import { FindUrlLink } from "./message-links.ts";

/** What somebody wrote or sent. */
@Component({
  selector: "message-bubble",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ChatImg, ChatPicture, FileName, FindUrlLink, MatIcon, MatIconButton],
  styleUrl: "./message-bubble.css",
  host: { "[class.mine]": "message.isCurrentUserMsg" },
  template: `
    @if (isText(message)) {
      <p>
        @for (piece of message.text | findUrlLink; track $index) {
          @if (piece.link) {
            <a target="_blank" rel="noopener noreferrer" [href]="piece.link" [textContent]="piece.text"></a>
          } @else {
            <span [textContent]="piece.text"></span>
          }
        }
      </p>
    } @else if (isGif(message)) {
      <chat-picture [address]="message.text" name="GIF" />
    } @else if (isPicture(message)) {
      <chat-img [message]="message" />
    }
    @if (!isText(message)) {
      <div class="file">
        <mat-icon>{{ isGif(message) ? "gif_box" : isPicture(message) ? "image" : "description" }}</mat-icon>
        <file-name class="grow" [name]="name" />
        <button matIconButton class="vimo-small" aria-label="Download" (click)="loadImage()">
          <mat-icon>download</mat-icon>
        </button>
      </div>
    }
  `,
})
export class MessageBubble {
  readonly #files = inject(ChatFileRemote);
  readonly #toast = inject(ToastService);
  @Input({ required: true }) message!: ChatMessage;
  /**
   * The template reaches only members of its component, so the imported checks are repeated as
   * fields.
   */
  readonly isText = isText;
  readonly isGif = isGif;
  readonly isPicture = isPicture;

  /**
   * The text of a GIF message is its address, so a fixed name is used instead. Other files fall
   * back to their text when fileName is null or undefined.
   */
  get name() {
    return isGif(this.message) ? "myGif.gif" : (this.message.fileName ?? this.message.text);
  }

  /** Saves the file under the name that its sender knows it by. */
  async loadImage() {
    try {
      const file = isGif(this.message)
        ? (await fetch(this.message.text)).blob()
        : this.#files.getImageForEveryOne(this.message);
      // The body of a GIF may still be loading here. Awaiting it inside the try lets a transfer
      // that breaks off reach the catch and its toast.
      download(await file, this.name);
    } catch {
      this.#toast.toast("This file can't be loaded any more.", ToastKind.Danger);
    }
  }
}
