import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { WbService } from "../engine/wb-service.ts";
import { ColourSwatches } from "./colour-swatches.ts";
import { colours, fillColours, type PaletteTool, shapes, tools } from "./palette-tools.ts";

/** The tools of who may draw. What it shows as chosen is the engine's. */
@Component({
  selector: "tool-palette",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ColourSwatches, MatIcon, MatTooltip],
  templateUrl: "./tool-palette.html",
  styleUrl: "./tool-palette.css",
  host: { role: "toolbar", "aria-label": "Board tools", "aria-orientation": "vertical" },
})
export class ToolPalette {
  readonly wbService = inject(WbService);
  readonly tools = tools;
  readonly shapes = shapes;
  readonly colours = colours;
  readonly fillColours = fillColours;
  readonly thicknesses = ["4", "8", "16", "20"];

  isChosen({ tool }: PaletteTool) {
    const chosen = this.wbService._objClicked;
    if (tool === "shapeClick") return shapes.some((shape) => shape.tool === chosen);
    if (tool === "selection")
      return !tools.some((other) => other.tool === chosen && tool !== other.tool) && !chosen?.startsWith("draw");
    return tool === chosen;
  }

  choose({ tool, hasPanel }: PaletteTool) {
    const isOpen = this.wbService.toolPanel === tool;
    if (tool === "shapeClick") this.wbService.sideNavOptionsClicked(tool);
    else this.wbService.panelOptionsClicked(tool);
    this.wbService.toolPanel = hasPanel && !isOpen ? tool : null;
  }

  isThickness(thickness: string) {
    return String(this.wbService._pencilThickness) === thickness;
  }
}
