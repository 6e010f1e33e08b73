/*
 * Shows the outgoing programme as a video and, while the studio is arranging, lays the items of
 * the arrangement over it. Items with a `placing` become boxes to move and resize; the others let
 * the pointer through. Each item's source is looked up first among the paintings and then among
 * the stage's tracks, and one found in neither shows no picture. The state belongs to
 * `StudioCanvasService`; this component reads it anew at each check and turns stage units into
 * percentages, so the layout fits a stage of whatever size.
 */
import { NgTemplateOutlet } from "@angular/common";
import { ChangeDetectionStrategy, Component, type DoCheck, inject } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { MediaTrack } from "../../room/tiles/media-track.ts";
import type { Painting } from "../mix/painting.ts";
import type { SceneBox } from "../mix/scene.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { type StageLayer, studioFrame } from "../programme/studio-frame.ts";
import { webInputName } from "../programme/web-inputs.ts";
import { PaintedCanvas } from "./painted-canvas.ts";
import { PlacedBox } from "./placed-box.ts";

/** The programme as it is sent or, while something is being moved or written, the stage as it will be. */
@Component({
  selector: "programme-stage",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaTrack, NgTemplateOutlet, PaintedCanvas, PlacedBox],
  template: `
    <div class="stage">
      <video takesMarks aria-label="The stream" [mediaTrack]="studio.programme"></video>
      @if (arrangement) {
        <div class="arrangement" role="group" aria-label="Stage">
          @for (item of arrangement.items; track $index) {
            @if (item.placing; as placing) {
              <placed-box [placing]="placing" [style]="placeOf(item.box)">
                <ng-container [ngTemplateOutlet]="picture" [ngTemplateOutletContext]="{ item }" />
              </placed-box>
            } @else {
              <div class="item" [style]="placeOf(item.box)" [style.background]="item.ground">
                <ng-container [ngTemplateOutlet]="picture" [ngTemplateOutletContext]="{ item }" />
              </div>
            }
          }
        </div>
      }
      @for (sound of webSounds; track sound.id) {
        <audio [mediaTrack]="sound" [volume]="0.5"></audio>
      }
      <ng-content />
      @if (hint; as text) {
        <p class="chip hint" role="status">{{ text }}</p>
      }
    </div>
    <ng-template #picture let-item="item">
      @if (paintingOf(item.source); as painting) {
        <canvas [painting]="painting"></canvas>
      } @else if (studio.stageTracks.get(item.source); as track) {
        <video [mediaTrack]="track"></video>
      }
    </ng-template>
  `,
  styles: `
    :host {
      container-type: size;
      display: grid;
      place-items: center;
    }
    .stage {
      position: relative;
      width: min(100cqw, (100cqh - 28px) * 16 / 9);
      aspect-ratio: 16 / 9;
      border-radius: var(--mat-sys-corner-small);
      background: #000;
    }
    video,
    canvas {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
      border-radius: inherit;
    }
    .arrangement {
      position: absolute;
      inset: 0;
      overflow: clip;
      overflow-clip-margin: 12px;
    }
    .item {
      position: absolute;
      pointer-events: none;
    }
    .hint {
      position: absolute;
      top: 8px;
      left: 50%;
      width: max-content;
      max-width: 94%;
      padding-block: 3px;
      transform: translateX(-50%);
      text-align: center;
      white-space: normal;
      background: var(--mat-sys-inverse-surface);
      color: var(--mat-sys-inverse-on-surface);
    }
    /* Below the picture: banners have their place at its lower edge. */
    @media (min-width: 820px) {
      .hint {
        top: calc(100% + 2px);
      }
    }
    /* The panel stands below. */
    @media (max-width: 819px) {
      :host {
        container-type: inline-size;
      }
      .stage {
        width: min(100%, 36svh * 16 / 9);
      }
    }
  `,
})
export class ProgrammeStage implements DoCheck {
  readonly studio = inject(StudioCanvasService);
  readonly room = inject(RoomClient);
  /**
   * What the current redraw shows, or null while nothing is being arranged, when the programme
   * alone is seen.
   */
  arrangement: StageLayer | null = null;

  ngDoCheck() {
    // Read once, before the template is checked, so that the items and the paintings looked up for
    // them come from the same layer in one redraw.
    this.arrangement = this.studio.isArranging ? this.studio.arrangement : null;
  }

  /** Sounds of web inputs. People are heard in their tiles. */
  get webSounds() {
    const { studio } = this;
    // An input without a live sound gives null, which becomes an empty list here and drops out.
    // The template tracks sounds by the track's id, so an audio element stays in place while its
    // track does.
    return studio.webInputSourcesList.flatMap(({ id }) => studio.webInputTrack(webInputName(id), "audio") ?? []);
  }

  get hint() {
    // Comes first because it matters whether or not something is being arranged.
    if (this.studio.isElsewhere) return "Your stream comes from another window. Close it to go on air here";
    // An empty text hides the chip. Without an arrangement, the stage shows just the programme, so
    // there are no changes to explain.
    if (!this.studio.isArranging) return "";
    const { isBannerListOpen, selectedEditBannerId: written, banners } = this.studio;
    // Holds while the banner being edited isn't among `banners`. Then saving alone isn't enough,
    // and this hint goes before the general ones.
    if (isBannerListOpen && written !== null && !banners.includes(written))
      return "Save the banner, then add it to the stream";
    return this.studio.isVideoClipPlaying
      ? "Your audience sees the video clip now, and your changes when you save them"
      : "Your audience sees the changes when you save them";
  }

  paintingOf(source: string) {
    // Undefined for a source that isn't painted, which sends the template on to the tracks.
    return this.arrangement?.paintings.get(source) as Painting | undefined;
  }

  /**
   * Gives the place as percentages of the frame: a box that starts at a quarter of its width and
   * is half as wide gets left 25% and width 50%. They refer to `.arrangement`, which covers the
   * whole stage. It is also the parent by whose width `PlacedBox` turns pixels back into stage
   * units, so the two have to keep the same extent.
   */
  placeOf({ x, y, w, h }: SceneBox) {
    const part = (length: number, whole: number) => `${String((100 * length) / whole)}%`;
    const { width, height } = studioFrame;
    return { left: part(x, width), top: part(y, height), width: part(w, width), height: part(h, height) };
  }
}
