/*
 * Offers a size menu and a row of format buttons for text on the board. It holds no text state:
 * what is pressed, and which size shows, is read from the engine's text editor, and each press
 * goes straight back to it. The toolbar of an open text box and the tool palette both use it. The
 * size menu doesn't hand focus back to its button when it closes.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { Named } from "../../core/look/named.ts";
import type { TextMark } from "../engine/text-editor.ts";
import { WbService } from "../engine/wb-service.ts";

/**
 * The mark is handed to the editor as it stands, both to ask whether it is on and to switch it,
 * and it is the key of the button in the loop. So each mark may stand here once.
 */
const buttons: { mark: TextMark; icon: string; caption: string }[] = [
  { mark: "bold", icon: "format_bold", caption: "Bold" },
  { mark: "italic", icon: "format_italic", caption: "Italic" },
  { mark: "underline", icon: "format_underlined", caption: "Underline" },
  { mark: "strikeThrough", icon: "format_strikethrough", caption: "Strike through" },
  { mark: "justifyLeft", icon: "format_align_left", caption: "Justify Left" },
  { mark: "justifyCenter", icon: "format_align_center", caption: "Justify Center" },
  { mark: "justifyRight", icon: "format_align_right", caption: "Justify Right" },
  { mark: "hiliteColor", icon: "format_ink_highlighter", caption: "Highlight" },
];

/** Size and formats of the text in the open box, or in the next one. */
@Component({
  selector: "text-formats",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, Named],
  template: `
    <button
      type="button"
      class="pick"
      aria-label="Size"
      [matMenuTriggerFor]="size"
      [matMenuTriggerRestoreFocus]="false"
    >
      {{ sizes[text._fontSize - 1] }}<mat-icon>arrow_drop_down</mat-icon>
    </button>
    @for (button of buttons; track button.mark) {
      <button
        type="button"
        matIconButton
        class="vimo-small"
        [named]="button.caption"
        [attr.aria-pressed]="text.isOn(button.mark)"
        (click)="text.toggle(button.mark)"
      >
        <mat-icon>{{ button.icon }}</mat-icon>
      </button>
    }
    <mat-menu #size>
      @for (label of sizes; track label) {
        <button mat-menu-item (click)="chooseSize($index + 1)">{{ label }}</button>
      }
    </mat-menu>
  `,
  styleUrl: "./text-pick.css",
  styles: `
    :host {
      display: flex;
      gap: 2px;
    }
    .pick {
      grid-column: 1 / -1;
      margin-inline-end: 10px;
    }
  `,
})
export class TextFormats {
  /**
   * The same editor object that the toolbar and the palette use, so a change made in one shows in
   * the others.
   */
  readonly text = inject(WbService).text;
  readonly buttons = buttons;
  /**
   * The labels of sizes 1 to 7. The place in this list is what counts, so a label added in the
   * middle would shift the meaning of those after it.
   */
  readonly sizes = ["12", "14", "16", "20", "22", "24", "28"];

  /**
   * Takes the place counted from 1, not the label: "20" is the fourth entry, so the menu passes 4,
   * the editor gets "4", and the button shows sizes[4 - 1], which is "20" again.
   */
  chooseSize(size: number) {
    this.text._fontSize = size;
    this.text.fontStyle("fontSize", String(size));
  }
}
