import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import type { TextFormatCommand } from "../engine/text-editor.ts";
import { WbService } from "../engine/wb-service.ts";
import { ColourSwatches } from "./colour-swatches.ts";
import { colours, fillColours, noteColours } from "./palette-tools.ts";

interface FormatButton {
  command: TextFormatCommand;
  icon: string;
  caption: string;
  isOn?: () => boolean;
}

/** Formats the text box or note that is written in. Its buttons leave the selection where it is. */
@Component({
  selector: "text-toolbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ColourSwatches, MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip],
  templateUrl: "./text-toolbar.html",
  styleUrl: "./text-toolbar.css",
  host: { id: "wbTextOp", role: "toolbar", "aria-label": "Text", "(mousedown)": "keepSelection($event)" },
})
export class WbTextToolbarComponent {
  readonly wbService = inject(WbService);
  readonly text = this.wbService.text;
  readonly colours = colours;
  readonly fillColours = fillColours;
  readonly noteColours = noteColours;
  colourPanel: "text" | "box" | null = null;

  readonly families = [
    { label: "Arial", value: "Arial" },
    { label: "Calibri", value: "Calibri" },
    { label: "Comic Sans", value: "Comic Sans MS" },
    { label: "Georgia", value: "Georgia, serif" },
    { label: "Figtree", value: "Figtree Variable" },
    { label: "Courier", value: "Courier New, monospace" },
    { label: "cursive", value: "cursive" },
    { label: "System-ui", value: "System-ui" },
  ];
  readonly sizes = ["12", "14", "16", "20", "22", "24", "28"].map((label, index) => ({ label, value: index + 1 }));

  readonly styles: FormatButton[] = [
    { command: "bold", icon: "format_bold", caption: "Bold", isOn: () => this.text._fontWeight === "bold" },
    { command: "italic", icon: "format_italic", caption: "Italic", isOn: () => this.text._fontStyle === "italic" },
    {
      command: "underline",
      icon: "format_underlined",
      caption: "Underline",
      isOn: () => this.text._textDecoration === "underline",
    },
    {
      command: "strikeThrough",
      icon: "format_strikethrough",
      caption: "Strike through",
      isOn: () => this.text._textStrikeThrough === "strike",
    },
  ];
  readonly alignments: FormatButton[] = [
    { command: "justifyLeft", icon: "format_align_left", caption: "Justify Left" },
    { command: "justifyCenter", icon: "format_align_center", caption: "Justify Center" },
    { command: "justifyRight", icon: "format_align_right", caption: "Justify Right" },
  ];

  get family() {
    return this.families.find(({ value }) => value === this.text._fontName)?.label;
  }

  get size() {
    return this.sizes.find(({ value }) => value === this.text._fontSize)?.label;
  }

  get isNote() {
    return this.wbService._objClicked === "sticky";
  }

  keepSelection(event: Event) {
    if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
  }

  chooseFamily(value: string) {
    this.text._fontName = value;
    this.text.fontStyle("fontName", value);
  }

  chooseSize(value: number) {
    this.text._fontSize = value;
    this.text.fontStyle("fontSize", String(value));
  }

  chooseBackground(colour: string) {
    if (this.isNote) this.wbService.stickyBackColor(colour);
    else this.wbService.textBoxBackColor(colour);
  }
}
