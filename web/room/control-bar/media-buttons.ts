import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { BarButton } from "./bar-button.ts";
import { MediaActions } from "./media-actions.ts";

/** My microphone and my camera in a room's bar, each with its menu. A webinar's audience may have neither. */
@Component({
  selector: "media-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton, MatIcon, MatTooltip],
  styleUrl: "./bar-slot.css",
  styles: ":host { display: contents; }",
  template: `
    @if (!roomClient.ME_me?.isWebinarMicHide) {
      <li>
        <button
          barButton
          aria-keyshortcuts="Alt+M"
          [icon]="media.isMicOn ? 'mic' : 'mic_off'"
          [look]="media.isMicOn ? 'live' : 'off'"
          [matTooltip]="media.isMicOn ? 'Mute (Alt+M)' : 'Unmute (Alt+M)'"
          [attr.aria-pressed]="media.isMicOn"
          [disabled]="roomClient.ME_me?.micInProgress"
          (click)="media.toggleMic()"
        >
          Microphone
        </button>
        @if (hasMenus) {
          <button
            class="more"
            aria-label="Choose microphone and speaker"
            data-popup="Microphone"
            (click)="menu.emit('Microphone')"
          >
            <mat-icon>keyboard_arrow_up</mat-icon>
          </button>
        }
      </li>
    }
    @if (!roomClient.ME_me?.isWebinarVideoHide) {
      <li>
        <button
          barButton
          [icon]="media.isCameraOn ? 'videocam' : 'videocam_off'"
          [look]="media.isCameraOn ? 'live' : 'off'"
          [matTooltip]="media.isCameraOn ? 'Turn camera off' : 'Turn camera on'"
          [attr.aria-pressed]="media.isCameraOn"
          [disabled]="roomClient.ME_me?.webcamInProgress"
          (click)="media.toggleWebcam()"
        >
          Camera
        </button>
        @if (hasMenus) {
          <button
            class="more"
            aria-label="Choose camera and background"
            data-popup="Camera"
            (click)="menu.emit('Camera')"
          >
            <mat-icon>keyboard_arrow_up</mat-icon>
          </button>
        }
      </li>
    }
  `,
  host: { "(document:keydown)": "handleKeyboardEvent($event)" },
})
export class MediaButtons {
  readonly media = inject(MediaActions);
  readonly roomClient = this.media.roomClient;
  /** Phones choose in their own ways. */
  @Input() hasMenus = true;
  @Output() readonly menu = new EventEmitter<"Microphone" | "Camera">();

  handleKeyboardEvent(event: KeyboardEvent) {
    const isMine = !this.roomClient.ME_me?.isWebinarMicHide;
    if (isMine && event.altKey && event.key.toLowerCase() === "m") void this.media.toggleMic();
  }
}
