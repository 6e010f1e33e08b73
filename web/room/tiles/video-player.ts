import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MediaTrack } from "./media-track.ts";

/** Plays a video track without sound, over the whole of its box. */
@Component({
  selector: "video-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaTrack],
  template: `<video draggable="false" [mediaTrack]="videoTrack"></video>`,
  styles: `
    video {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: var(--fit, cover);
    }
  `,
})
export class VideoPlayer {
  @Input() videoTrack: MediaStreamTrack | null = null;
}
