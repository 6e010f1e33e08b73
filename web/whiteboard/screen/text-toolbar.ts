/*
 * Gives the open text box or note its font, colours and formats. Presses pass through the text
 * editor or, for the background, through WbService, and the toolbar reads its state back from
 * both. Since it works on the selected text, keepSelection guards each press of the mouse before
 * the click acts.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { Named } from "../../core/look/named.ts";
import { WbService } from "../engine/wb-service.ts";
import { ColourSwatches } from "./colour-swatches.ts";
import { colours, fillColours, noteColours } from "./palette-tools.ts";
import { TextFormats } from "./text-formats.ts";

/** Formats the text box or note that is written in. Its buttons leave the selection where it is. */
@Component({
  selector: "text-toolbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ColourSwatches, MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, Named, TextFormats],
  templateUrl: "./text-toolbar.html",
  styleUrls: ["./text-pick.css", "./text-toolbar.css"],
  host: { id: "wbTextOp", role: "toolbar", "aria-label": "Text", "(mousedown)": "keepSelection($event)" },
})
export class WbTextToolbarComponent {
  readonly wbService = inject(WbService);
  readonly text = this.wbService.text;
  readonly colours = colours;
  readonly fillColours = fillColours;
  readonly noteColours = noteColours;
  /**
   * One field for both colour panels, so at most one is open.
   */
  colourPanel: "text" | "box" | null = null;

  /**
   * `value` is what the editor gets, `label` what people read, and the two differ for some fonts.
   */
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

  get family() {
    // Needs the exact value: "Georgia, serif" gives "Georgia", while a font that isn't in the list
    // gives undefined.
    return this.families.find(({ value }) => value === this.text._fontName)?.label;
  }

  get isNote() {
    return this.wbService._objClicked === "sticky";
  }

  keepSelection(event: Event) {
    // A mouse press would otherwise take focus and selection away from the text. The click still
    // comes. An input, such as the free colour field, keeps its normal behaviour.
    if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
  }

  chooseFamily(value: string) {
    this.text._fontName = value;
    this.text.fontStyle("fontName", value);
  }

  chooseBackground(colour: string) {
    // Notes and text boxes take their background through different calls of the engine, so the
    // kind is looked up at each choice.
    if (this.isNote) this.wbService.stickyBackColor(colour);
    else this.wbService.textBoxBackColor(colour);
  }
}
