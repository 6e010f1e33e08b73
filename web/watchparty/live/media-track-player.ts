/*
 * Plays up to two separate tracks, a picture and a sound, in one video element. Tracks arrive
 * either through the inputs, which ngOnChanges joins into a stream, or as a finished stream
 * through setTrack, the way StreamerPlayer does it. Playback is started by SoundGate.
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
import { ShownWidths } from "../../room/client/shown-widths.ts";
import { SoundGate } from "../../room/page/sound-gate.ts";

/** Picture and sound of tracks in one element. The tracks stay their owner's. */
@Component({
  selector: "watch-party-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <video
      #player
      takesMarks
      controls
      controlslist="nofullscreen"
      playsinline
      draggable="false"
      disablepictureinpicture
    ></video>
  `,
  styles: `
    :host {
      display: block;
      min-height: 0;
    }
    video {
      width: 100%;
      height: 100%;
      border-radius: var(--mat-sys-corner-medium);
      background: #000;
    }
  `,
})
export class MediaTrackPlayerComponent implements OnChanges, OnDestroy {
  readonly #gate = inject(SoundGate);
  readonly #widths = inject(ShownWidths);
  @Input() videoTrack: MediaStreamTrack | null = null;
  @Input() audioTrack: MediaStreamTrack | null = null;
  /**
   * Static, because ngOnChanges needs the element before the view is first updated.
   */
  @ViewChild("player", { static: true }) player!: ElementRef<HTMLVideoElement>;

  ngOnChanges() {
    // flatMap leaves out missing tracks, so a picture without sound gives a stream of one track.
    const tracks = [this.videoTrack, this.audioTrack].flatMap((track) => track ?? []);
    if (this.videoTrack) this.#widths.follow(this.player.nativeElement, this.videoTrack);
    if (tracks.length) this.setTrack(new MediaStream(tracks));
  }

  setTrack(stream: MediaStream) {
    const { nativeElement } = this.player;
    nativeElement.srcObject = stream;
    void this.#gate.playOn(nativeElement);
  }

  /**
   * Undoes what playOn and follow registered for this element and lets go of the stream. The
   * tracks aren't stopped, as others may still use them.
   */
  ngOnDestroy() {
    const { nativeElement } = this.player;
    this.#gate.forget(nativeElement);
    this.#widths.end(nativeElement);
    nativeElement.srcObject = null;
  }
}
