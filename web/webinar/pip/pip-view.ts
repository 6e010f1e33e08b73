/*
 * Shows a presenter's live screen with the camera small in its corner, the camera alone and
 * mirrored if there is no screen, or the name if there is neither. Its buttons switch microphone
 * and camera through MediaActions, whose room client also supplies the tracks. While it exists it
 * holds a wish for pictures and reports a fixed width for the screen's track; both end when it is
 * destroyed.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  EventEmitter,
  inject,
  type OnDestroy,
  Output,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Avatar } from "../../core/look/avatar.ts";
import { everyone, PictureWishes } from "../../room/client/picture-wishes.ts";
import { ShownWidths } from "../../room/client/shown-widths.ts";
import { MediaActions } from "../../room/control-bar/media-actions.ts";
import { VideoPlayer } from "../../room/tiles/video-player.ts";

/** Pixels of the video to ask for, as its width in another window can't be measured. */
const width = 960;

/** The small window of a presenter: the slides or the own picture, and two switches. */
@Component({
  selector: "pip-view",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatIcon, MatIconButton, VideoPlayer],
  template: `
    @if (screen) {
      <video-player class="screen" [videoTrack]="screen" />
    }
    @if (room.ME_videoTrack; as camera) {
      <video-player class="camera" [class.alone]="!screen" [videoTrack]="camera" />
    } @else if (!screen) {
      <app-avatar [name]="name" />
      <p>{{ name }}</p>
    }
    <div class="controls">
      <button
        matIconButton
        [class.off]="!media.isMicOn"
        [title]="media.isMicOn ? 'Mute Mic' : 'Unmute Mic'"
        [attr.aria-label]="media.isMicOn ? 'Mute Mic' : 'Unmute Mic'"
        (click)="media.toggleMic()"
      >
        <mat-icon>{{ media.isMicOn ? "mic" : "mic_off" }}</mat-icon>
      </button>
      <button
        matIconButton
        [class.off]="!media.isCameraOn"
        [title]="media.isCameraOn ? 'Turn Off Webcam' : 'Turn On Webcam'"
        [attr.aria-label]="media.isCameraOn ? 'Turn Off Webcam' : 'Turn On Webcam'"
        (click)="media.toggleWebcam()"
      >
        <mat-icon>{{ media.isCameraOn ? "videocam" : "videocam_off" }}</mat-icon>
      </button>
      <button matIconButton class="close" title="Close" aria-label="Close" (click)="closed.emit()">
        <mat-icon>close</mat-icon>
      </button>
    </div>
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      display: grid;
      place-content: center;
      justify-items: center;
      gap: var(--vimo-space-2);
      overflow: hidden;
      background: var(--mat-sys-background);
      color: var(--mat-sys-on-surface);
      font: var(--mat-sys-body-medium);
    }
    app-avatar {
      width: 64px;
      height: 64px;
      font-size: 24px;
    }
    .screen,
    .alone {
      position: absolute;
      inset: 0;
    }
    .screen {
      --fit: contain;
    }
    .alone {
      transform: scaleX(-1);
    }
    .camera:not(.alone) {
      position: absolute;
      right: 8px;
      bottom: 8px;
      width: 26%;
      aspect-ratio: 16 / 9;
      overflow: hidden;
      border-radius: var(--mat-sys-corner-small);
      box-shadow: var(--mat-sys-level3);
    }
    .controls {
      position: absolute;
      bottom: 12px;
      left: 50%;
      display: flex;
      gap: var(--vimo-space-2);
      translate: -50%;
      opacity: 0;
      transition: opacity var(--vimo-base) var(--vimo-ease);
    }
    :host(:hover) .controls,
    .controls:focus-within {
      opacity: 1;
    }
    button {
      background: var(--vimo-tile-chip);
      color: var(--vimo-on-tile-chip);
    }
    .off {
      color: var(--vimo-muted);
    }
    .close {
      background: var(--vimo-on-air);
      color: var(--vimo-on-on-air);
    }
  `,
})
export class PipView implements DoCheck, OnDestroy {
  readonly media = inject(MediaActions);
  /**
   * Taken from the media actions, so that the switches and the pictures belong to the same client.
   */
  readonly room = this.media.roomClient;
  readonly #widths = inject(ShownWidths);
  /**
   * The wish is made as the component is created, and what comes back is the function that ends
   * it. It has to be kept for ngOnDestroy.
   */
  readonly #endWish = inject(PictureWishes).wish(everyone, { goesOut: true });
  /**
   * Only tells that the button was pressed; whoever listens has to remove the view.
   */
  @Output() readonly closed = new EventEmitter<void>();

  /**
   * Repeated at each check because the track can change while the view stays open. The camera's
   * track isn't reported here.
   */
  ngDoCheck() {
    if (this.screen) this.#widths.show(this, this.screen, width);
  }

  /**
   * Undoes both registrations. The widths are ended under this component, the same key that show
   * was given.
   */
  ngOnDestroy() {
    this.#widths.end(this);
    this.#endWish();
  }

  /**
   * Takes the first track that is live, with the own presentation before the first shared screen.
   * If the presentation has ended but the shared screen is live, the latter is shown. Later
   * entries of the list aren't looked at, and without a live track the result is null, which gives
   * the camera the whole view.
   */
  get screen() {
    const { ME_presentationVideoTrack: presented, ME_shareScreenPeerList: shared } = this.room;
    return [presented, shared[0]?.videoTrack].find((track) => track?.readyState === "live") ?? null;
  }

  get name() {
    // Uses || so that an empty display name also becomes "You", not just a missing one.
    return this.room.ME_me?.displayName || "You";
  }
}
