/*
 * Shows a dialog with one strip for each voice and one for the video clip, or a note if there are
 * neither. It keeps no volumes itself: the strips read them from the studio service, and their
 * changes go straight back to it. Sound levels are polled, so a timer redraws the view to keep the
 * meters moving.
 */
import { ChangeDetectionStrategy, ChangeDetectorRef, Component, DestroyRef, inject, NgZone } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialogClose, type MatDialogConfig, MatDialogContent, MatDialogTitle } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { clipName } from "../programme/clips.ts";
import { StudioCanvasService } from "../programme/studio-canvas.ts";
import { MonoAudio } from "./mono-audio.ts";

/**
 * Milliseconds between two redraws of the meters.
 */
const measuredEvery = 100;
/** Makes speech fill the meter, though it is far from the loudest sound. */
const loudness = 300;

/** The volume of each voice and the clip in the programme. The stage beside it can still be used. */
@Component({
  selector: "audio-mixer",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogClose, MatDialogContent, MatDialogTitle, MatIcon, MatIconButton, MonoAudio],
  styles: `
    .strips {
      display: flex;
      gap: 10px;
      overflow-x: auto;
    }
  `,
  template: `
    <h2 mat-dialog-title>Audio mixer</h2>
    <mat-dialog-content>
      <div class="strips">
        @for (entry of studio.peerAudioList; track entry.peerId) {
          <mono-audio
            [stream]="entry.peerName"
            [sliderValue]="entry.volume"
            [isMuted]="entry.isMuted"
            [meterValue]="meterOf(entry.peerId)"
            (volumeChange)="studio.updatePeerAudioVolume(entry.peerId, $event)"
            (mute)="studio.muteVoice(entry.peerId)"
          />
        }
        @if (studio.videoClipAudioSource; as clip) {
          <mono-audio
            stream="Video clip"
            [sliderValue]="clip.volume"
            [isMuted]="clip.isMuted"
            [meterValue]="meterOf(clipName)"
            (volumeChange)="studio.updateVideoClipAudioVolume($event)"
            (mute)="studio.muteVoice(clipName)"
          />
        } @else if (!studio.peerAudioList.length) {
          <p class="muted">No active audio</p>
        }
      </div>
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class AudioMixerDialogComponent {
  /**
   * For whoever opens the dialog. The fixed id lets an open one be found again through
   * `MatDialog`.
   */
  static readonly config: MatDialogConfig<undefined> & { id: string } = {
    id: "audio-mixer",
    width: "auto",
    minWidth: "300px",
    maxWidth: "min(720px, 94vw)",
    hasBackdrop: false,
    position: { left: "24px", bottom: "96px" },
  };
  readonly studio = inject(StudioCanvasService);
  /**
   * Templates only reach members of their class. This name stands for the clip where the voices
   * have their peer ids, both for metering and for muting.
   */
  readonly clipName = clipName;

  constructor() {
    const view = inject(ChangeDetectorRef);
    // Inside Angular's zone, each tick would have the whole app checked, ten times a second.
    // Outside it, `detectChanges` checks just this view and what is in it.
    const timer = inject(NgZone).runOutsideAngular(() => setInterval(() => view.detectChanges(), measuredEvery));
    // Without this the timer would go on after the dialog has closed, and hold on to its view.
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  meterOf(id: string) {
    // From 0 to 100 for the meter: a level of 0.2 gives 60, and from about a third upwards it is
    // full.
    return Math.min(100, Math.round(loudness * this.studio.levelInProgramme(id)));
  }
}
