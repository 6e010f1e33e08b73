import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  inject,
  type OnDestroy,
  type OnInit,
  Output,
} from "@angular/core";
import { StudioSidePanel } from "../panel/studio-side-panel.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { ProgrammeStage } from "./programme-stage.ts";

/** The width of the stage with its panel, divided by the height. */
const shapeWithPanel = 2.1;

/** Where the broadcaster of a cricket party makes what it watches, from their camera and everything over it. */
@Component({
  selector: "cricket-studio",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ProgrammeStage, StudioSidePanel],
  host: { "(window:resize)": "tellShape()" },
  template: `
    <programme-stage />
    <studio-side-panel />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      gap: var(--vimo-space-3);
      min-height: 0;
    }
    @media (max-width: 819px) {
      :host {
        grid-template: auto minmax(0, 1fr) / minmax(0, 1fr);
      }
    }
  `,
})
export class CricketStudio implements OnInit, OnDestroy {
  readonly #studio = inject(StudioCanvasService);
  /** Emits the picture's width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();

  ngOnInit() {
    queueMicrotask(() => this.tellShape()); // after the redraw that this is part of
    void this.#studio.strartStreamVideo(false);
  }

  tellShape() {
    this.shape.emit(innerWidth < 820 ? 0.7 : shapeWithPanel);
  }

  ngOnDestroy() {
    this.#studio.stopStreamVideo();
  }
}
