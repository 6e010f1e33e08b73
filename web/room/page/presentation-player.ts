import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { EventKind } from "../../../protocol/enumerations.ts";
import { FilmNotice } from "../../watchparty/live/film-notice.ts";
import { SongPlayer } from "../../watchparty/songs/song-player.ts";
import { RoomClient } from "../room-client.ts";
import { MediaTrack } from "../tiles/media-track.ts";
import { ShareScreenView } from "../tiles/share-screen-view.ts";
import { VideoPlayer } from "../tiles/video-player.ts";
import { Floating } from "./floating.ts";
import { ReactionBurst } from "./reaction-burst.ts";
import { isWholeScreen } from "../client/screen-capture.ts";

/** A presentation to the whole room, with its sound. Its presenter hears that from the source. */
@Component({
  selector: "presentation-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FilmNotice, Floating, MatButton, MediaTrack, ReactionBurst, ShareScreenView, SongPlayer, VideoPlayer],
  template: `
    @if (roomClient.presentedFile && controls) {
      <song-player (shape)="shape.emit($event)" />
    } @else if (roomClient.ME_me?.isProducingPresentation && isWholeScreen(videoTrack)) {
      <film-notice icon="present_to_all" text="Everyone sees your screen here">
        <button matButton="tonal" (click)="roomClient.endPresentation()">Stop sharing</button>
      </film-notice>
    } @else {
      <share-screen-view
        [peerId]="presenter?.id ?? ''"
        [videoTrack]="videoTrack"
        [isPresentation]="true"
        [hasControls]="controls"
        (shape)="shape.emit($event)"
      />
    }
    @if (roomClient.Event_mode === webinar) {
      <reaction-burst />
    }
    @if (isOverlayVideo && camera) {
      <video-player floating="camera" [videoTrack]="camera" />
    }
    @if (audioTrack && !roomClient.ME_me?.isProducingPresentation) {
      <audio [mediaTrack]="audioTrack"></audio>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      min-width: 0;
      min-height: 0;
    }
    :host([hidden]) {
      display: none;
    }
    share-screen-view,
    song-player {
      height: 100%;
    }
    video-player {
      width: min(22%, 320px);
      aspect-ratio: 16 / 9;
      overflow: hidden;
      border-radius: var(--mat-sys-corner-medium);
      box-shadow: var(--mat-sys-level3);
    }
  `,
})
export class PresentationVideoPlayerComponent {
  readonly roomClient = inject(RoomClient);
  /**
   * A template can only name members of its class, so this enum value and the function after it
   * are put here for it.
   */
  readonly webinar = EventKind.Webinar;
  readonly isWholeScreen = isWholeScreen;
  @Input() videoTrack: MediaStreamTrack | null = null;
  @Input() audioTrack: MediaStreamTrack | null = null;
  /** Whether it can be magnified and shown in full screen. */
  @Input() controls = true;
  /** Whether the presenter's camera is on top of it. */
  @Input() isOverlayVideo = false;
  /** Emits its width divided by its height, once that is known. */
  @Output() readonly shape = new EventEmitter<number>();

  get presenter() {
    const { ME_me: me, PS_peers } = this.roomClient;
    return me?.isProducingPresentation ? me : PS_peers.find((peer) => peer.isProducingPresentationVideo);
  }

  /**
   * My own camera isn't among the peers' tracks, so it is taken from its own field. A peer without
   * a camera track gives null, and the template then draws no camera, even with `isOverlayVideo`
   * set.
   */
  get camera() {
    const { ME_me, ME_videoTrack, PS_peersVideoTracks } = this.roomClient;
    return this.presenter === ME_me ? ME_videoTrack : (PS_peersVideoTracks[this.presenter?.id ?? ""] ?? null);
  }
}
