import { Directive, ElementRef, inject, Input, NgZone, type OnDestroy } from "@angular/core";
import { ShownWidths } from "../client/shown-widths.ts";
import { SoundGate } from "../page/sound-gate.ts";

const speck = 2;

/** Plays a track in a video or audio element: `<video [mediaTrack]="track">`. The track isn't stopped here. */
@Directive({ selector: "video[mediaTrack], audio[mediaTrack]" })
export class MediaTrack implements OnDestroy {
  readonly #element = inject<ElementRef<HTMLMediaElement>>(ElementRef).nativeElement;
  readonly #gate = inject(SoundGate);
  readonly #widths = inject(ShownWidths);
  #track: MediaStreamTrack | null = null;

  constructor() {
    this.#element.autoplay = true;
    const element = this.#element;
    if (element instanceof HTMLVideoElement) {
      this.#gate.setVolume(element, 0);
      element.playsInline = true;
      element.disablePictureInPicture = true;
      // A paused track shows one black dot. Until pictures come, what lies below stays visible.
      const show = () => (element.style.opacity = element.videoWidth > speck ? "" : "0");
      inject(NgZone).runOutsideAngular(() => {
        element.addEventListener("resize", show);
      });
    }
  }

  @Input() set volume(volume: number) {
    this.#gate.setVolume(this.#element, volume);
  }

  @Input({ required: true })
  set mediaTrack(track: MediaStreamTrack | null | undefined) {
    if (!track || track === this.#track) return;
    this.#track = track;
    this.#element.srcObject = new MediaStream([track]);
    if (this.#element instanceof HTMLVideoElement) this.#widths.follow(this.#element, track);
    void this.#gate.play(this.#element);
  }

  /** Whether the picture stands still. Otherwise it would turn black when its track ends. */
  @Input() set still(isStill: boolean) {
    if (isStill) this.#gate.pause(this.#element);
    else if (this.#element.srcObject) void this.#gate.play(this.#element);
  }

  ngOnDestroy() {
    this.#widths.end(this.#element);
    this.#gate.pause(this.#element);
    this.#element.srcObject = null;
  }
}
