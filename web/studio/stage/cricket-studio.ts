import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  inject,
  type OnDestroy,
  type OnInit,
  Output,
} from "@angular/core";
import { StudioCanvasService } from "../canvas/studio-canvas.ts";
import { StudioSidePanel } from "../panel/studio-side-panel.ts";
import { ProgrammeStage } from "./programme-stage.ts";

/** The stage with its panel beside it. */
const shapeWithPanel = 2.1;

/** Where the broadcaster of a cricket party makes what the party watches: their camera, and all that lies over it. */
@Component({
  selector: "cricket-studio",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ProgrammeStage, StudioSidePanel],
  template: `
    <div class="room-for-stage"><programme-stage /></div>
    <studio-side-panel />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      gap: var(--vimo-space-3);
      min-height: 0;
    }
    .room-for-stage {
      container-type: size;
      display: grid;
      place-items: center;
    }
    programme-stage {
      width: min(100cqw, 100cqh * 16 / 9);
    }
    @media (max-width: 819px) {
      :host {
        grid-template: auto minmax(0, 1fr) / minmax(0, 1fr);
      }
      .room-for-stage {
        container-type: inline-size;
      }
      programme-stage {
        width: 100%;
      }
    }
  `,
})
export class CricketStudio implements OnInit, OnDestroy {
  readonly #studio = inject(StudioCanvasService);
  /** Width by height. */
  @Output() readonly shape = new EventEmitter<number>();

  ngOnInit() {
    queueMicrotask(() => this.shape.emit(innerWidth < 820 ? 0.7 : shapeWithPanel)); // after the redraw that this is part of
    void this.#studio.strartStreamVideo(false);
  }

  ngOnDestroy() {
    this.#studio.stopStreamVideo();
  }
}
