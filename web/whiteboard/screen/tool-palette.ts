/*
 * Shows the drawing tools with their side panels, and the buttons that clear, export and import
 * the board. The engine holds both the chosen tool and the open panel (`toolPanel`), so the board
 * can close a panel with Escape and this palette follows. `choose` tells the engine about a tool
 * first and sets the panel afterwards, while files go to BoardFiles.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { Named } from "../../core/look/named.ts";
import { BoardFiles } from "../board-files.ts";
import { WbService } from "../engine/wb-service.ts";
import { ColourSwatches } from "./colour-swatches.ts";
import { colours, fillColours, noteColours, type PaletteTool, shapes, tools } from "./palette-tools.ts";
import { TextFormats } from "./text-formats.ts";

/** The tools of those who may draw. The engine says which one is chosen. */
@Component({
  selector: "tool-palette",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ColourSwatches, MatIcon, MatMenu, MatMenuItem, MatMenuTrigger, Named, TextFormats],
  templateUrl: "./tool-palette.html",
  styleUrl: "./tool-palette.css",
  host: { role: "toolbar", "aria-label": "Board tools", "aria-orientation": "vertical" },
})
export class ToolPalette {
  readonly wbService = inject(WbService);
  readonly files = inject(BoardFiles);
  readonly tools = tools;
  readonly shapes = shapes;
  readonly colours = colours;
  readonly fillColours = fillColours;
  readonly noteColours = noteColours;
  /**
   * Kept as text, which is why isThickness turns the engine's value into text before it compares.
   */
  readonly thicknesses = ["4", "8", "16", "20"];

  /**
   * Each inner list is one group of buttons. They act at once and don't change which tool is lit.
   */
  readonly sections = [
    [
      { icon: "delete", caption: "Remove Object", press: () => this.wbService.removeSelectedOBJ() },
      { icon: "cleaning_services", caption: "Clear board", press: () => this.wbService.clearWB() },
    ],
    [
      { icon: "file_save", caption: "Export board", press: () => this.files.fetchAllWbDataForExport() },
      {
        icon: "upload_file",
        caption: "Import Whiteboard",
        press: () => chooseFile(".json", (file) => this.files.importWbData(file)),
      },
    ],
  ];

  /** Whether the tool is lit. "selection" is while nothing else is chosen. */
  isChosen({ tool }: PaletteTool) {
    const chosen = this.wbService._objClicked;
    // Colour fill is named here because it doesn't count on isDrawing; otherwise both entries
    // could be lit together.
    if (tool === "selection") return !this.wbService.isDrawing && chosen !== "colorFill";
    // With "drawEllipse" chosen, the entry for lines and shapes is lit.
    if (tool === "shapeClick") return shapes.some((shape) => shape.tool === chosen);
    // The picture entry is never lit, as it merely opens a file picker.
    return tool === chosen && tool !== "image";
  }

  choose({ tool, hasPanel }: PaletteTool) {
    if (tool === "image") {
      this.wbService.toolPanel = null;
      chooseFile(".svg, .jpg, .jpeg, .png", (file) => this.files.onFileChanged(file));
      return;
    }
    // Read before the engine hears of the press, so that nothing it does to the panel can change
    // the answer.
    const isOpen = this.wbService.toolPanel === tool;
    if (tool === "shapeClick") this.wbService.sideNavOptionsClicked(tool);
    else this.wbService.panelOptionsClicked(tool);
    // A second press on the same tool closes its panel. With the pencil's panel open, "pencil"
    // gives null, "drawSticky" gives "drawSticky", and "eraser", which has no panel, gives null.
    this.wbService.toolPanel = hasPanel && !isOpen ? tool : null;
  }

  /** Closes the panel on phones, where it covers the board. */
  chosen() {
    if (matchMedia("(max-width: 819px)").matches) this.wbService.toolPanel = null;
  }

  isThickness(thickness: string) {
    return String(this.wbService._pencilThickness) === thickness;
  }
}

/**
 * Opens the browser's file picker, which has to happen during a press, as browsers refuse it
 * otherwise. Each call makes a new input, so the same file can be picked twice in a row and still
 * fire `change`.
 */
function chooseFile(accept: string, chosen: (file: File) => unknown) {
  const input = document.createElement("input");
  Object.assign(input, { type: "file", accept });
  input.addEventListener("change", () => {
    // An empty choice calls nothing.
    const [file] = input.files ?? [];
    if (file) chosen(file);
  });
  input.click();
}
