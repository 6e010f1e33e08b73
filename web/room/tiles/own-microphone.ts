/*
 * Shows my microphone as a button, as a plain icon while the host keeps me muted, or not at all.
 * `me` decides whether there is anything to show, and `ownMicrophone.isOn` chooses among the rest;
 * pressing goes to `MediaActions`, so no state is kept here. The host's mark needs the microphone
 * to be off: while it is on, the button stays.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { EventKind } from "../../../protocol/enumerations.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { MediaActions } from "../control-bar/media-actions.ts";
import { RoomClient } from "../room-client.ts";
import { VoiceOf } from "./voice-of.ts";

/** My microphone in my own tile: shows my voice and switches it. */
@Component({
  selector: "own-microphone",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, VoiceOf],
  styleUrl: "./microphone.css",
  template: `
    @if (me; as me) {
      @let isOn = roomClient.ownMicrophone.isOn;
      @if (!isOn && me.isMutedByHost) {
        <mat-icon class="fill muted-by-host" role="img" aria-hidden="false" aria-label="Muted by the host"
          >mic_off</mat-icon
        >
      } @else {
        <button
          [title]="isOn ? 'Mute' : 'Unmute'"
          [attr.aria-label]="isOn ? 'Mute my microphone' : 'Unmute my microphone'"
          (click)="media.toggleMic()"
        >
          @if (isOn) {
            <mat-icon class="fill mic-status" [voiceOf]="me.id">mic</mat-icon>
          } @else {
            <mat-icon class="fill muted">mic_off</mat-icon>
          }
        </button>
      }
    }
  `,
})
export class OwnMicrophone {
  readonly roomClient = inject(RoomClient);
  readonly media = inject(MediaActions);
  readonly #webinar = inject(WebinarService);

  /** Me, or null in a webinar if I may not speak, and so have no microphone. */
  get me() {
    const { ME_me: me, Event_mode } = this.roomClient;
    // Outside webinars everybody passes, and null stays null as long as there is no local peer.
    if (!me || Event_mode !== EventKind.Webinar) return me;
    const hasOne = me.isHost || me.isWebinarPresenter || this.#webinar.isShowParticipants;
    // `isWebinarMicHide` outweighs the three grounds above: even a host with it set gets null.
    return !me.isWebinarMicHide && hasOne ? me : null;
  }
}
