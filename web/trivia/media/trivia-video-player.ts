/*
 * Plays the tracks a host sends for a question's video, with a mute button and a volume slider.
 * When the tracks change they are bundled into a new stream for the one video element, which is
 * then followed for its width, given its volume and started. Volume and playback go through the
 * shared sound gate instead of the element. The level is kept in this component, so it carries
 * over from one set of tracks to the next.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  ViewChild,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { Named } from "../../core/look/named.ts";
import { ShownWidths } from "../../room/client/shown-widths.ts";
import { SoundGate } from "../../room/page/sound-gate.ts";

/** The question's video as its host shows it to everybody. */
@Component({
  selector: "trivia-video-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, MatSlider, MatSliderThumb, Named],
  template: `
    <video #player playsinline disablepictureinpicture></video>
    <div class="sound">
      <button
        matIconButton
        type="button"
        class="vimo-small"
        [named]="volumeLevel ? 'Mute the video' : 'Turn the video’s sound on'"
        (click)="setVolume(volumeLevel ? 0 : 0.5)"
      >
        <mat-icon>{{ volumeLevel ? "volume_up" : "volume_off" }}</mat-icon>
      </button>
      <mat-slider min="0" max="1" step="0.1" [displayWith]="percent">
        <input matSliderThumb aria-label="Volume" [value]="volumeLevel" (valueChange)="setVolume($event)" />
      </mat-slider>
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      overflow: hidden;
      border-radius: var(--mat-sys-corner-medium);
      background: #000;
    }
    video {
      display: block;
      width: 100%;
      max-height: 36dvh;
    }
    .sound {
      position: absolute;
      right: var(--vimo-space-2);
      bottom: var(--vimo-space-2);
      display: flex;
      align-items: center;
      padding-right: var(--vimo-space-3);
      border-radius: var(--mat-sys-corner-small);
      background: var(--vimo-tile-chip);
    }
    mat-slider {
      width: 85px;
      min-width: 0;
    }
  `,
})
export class TriviaVideoPlayer implements OnChanges, OnDestroy {
  readonly #gate = inject(SoundGate);
  readonly #widths = inject(ShownWidths);
  @ViewChild("player", { static: true }) player!: ElementRef<HTMLVideoElement>;
  @Input() videoTrack: MediaStreamTrack | undefined;
  @Input() audioTrack: MediaStreamTrack | undefined;
  /**
   * Ranges from 0 to 1. Turning the sound back on with the button sets 0.5, not the level from
   * before muting.
   */
  volumeLevel = 0.5;
  /**
   * Turns a level into the slider's label, so 0.3 reads "30 %". Rounding hides fractions from
   * floating point.
   */
  readonly percent = (volume: number) => `${(100 * volume).toFixed()} %`;

  /** Keeps the last picture when its track ends. */
  ngOnChanges() {
    const tracks = [this.videoTrack, this.audioTrack].filter((track) => track !== undefined);
    // With both tracks gone the element keeps its old stream, and with it the last picture. If one
    // remains, a new stream is made of that one.
    if (!tracks.length) return;
    const { nativeElement: player } = this.player;
    // A new source makes the element load again, so volume and playback are set up anew below.
    player.srcObject = new MediaStream(tracks);
    if (this.videoTrack) this.#widths.follow(player, this.videoTrack);
    // Set before playing, so that the video doesn't begin at another level than the one shown.
    this.#gate.setVolume(player, this.volumeLevel);
    void this.#gate.playOn(player);
  }

  ngOnDestroy() {
    // Both services were handed this element, so they are told to let go of it before its stream
    // is taken away. The tracks come from outside and are not stopped here.
    this.#gate.forget(this.player.nativeElement);
    this.#widths.end(this.player.nativeElement);
    this.player.nativeElement.srcObject = null;
  }

  setVolume(level: number) {
    // The slider, the button and the next change of tracks all read this field, so it has to
    // change along with the element.
    this.volumeLevel = level;
    this.#gate.setVolume(this.player.nativeElement, level);
  }
}
