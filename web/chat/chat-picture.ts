/*
 * Shows a picture as a button that fills its host, and opens `PictureView` with the same address
 * and name when pressed. It only borrows the address; whoever passes it in has to release it.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../core/dialogs/open-once.ts";
import { PictureView } from "./picture-view.ts";

/** A picture in a message. A press shows it large. */
@Component({
  selector: "chat-picture",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `<button type="button" (click)="open()"><img [src]="address" [alt]="name" /></button>`,
  styles: `
    :host {
      display: block;
      width: 100%;
    }
    button {
      display: block;
      width: 100%;
      height: 100%;
      padding: 0;
      border: 0;
      background: none;
      cursor: zoom-in;
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class ChatPicture {
  readonly #dialog = inject(MatDialog);
  @Input({ required: true }) address = "";
  @Input({ required: true }) name = "";

  open() {
    const { address, name } = this;
    // All pictures share one dialog id, and `MatDialog` accepts an id only once among its open
    // dialogs.
    openOnce(this.#dialog, PictureView, { id: "picture", ariaLabel: name, data: { address, name } });
  }
}
