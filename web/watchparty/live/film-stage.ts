/*
 * Shows the film that a host brings along, or what can be done to start one. The template takes
 * the first that applies: the film received from the room, my own file, a note that my screen is
 * shown, the host's choices, or a text for everyone else. A file goes from choose to a video
 * element, whose playing event makes showFile send it; a screen goes from the picker through
 * showScreen. The room holds the film, and the stage ends it when it is destroyed.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, ElementRef, inject, type OnDestroy } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { desktopBridge } from "../../core/bridge.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { deviceProblem } from "../../room/client/device-problem.ts";
import { ScreenCapture } from "../../room/client/screen-capture.ts";
import { canShowPlayers, playedBy } from "../../room/media/played-by.ts";
import { RoomClient } from "../../room/room-client.ts";
import { FillScreenButton } from "../../room/tiles/fill-screen-button.ts";
import { fillsScreen } from "../../room/tiles/fill-screen.ts";
import { FilmNotice } from "./film-notice.ts";
import { MediaTrackPlayerComponent } from "./media-track-player.ts";

/** How a film is shown with its sound, which differs by browser. */
function wayToSound() {
  // Checked first, since playing a file here is no way out if a player's picture can't be
  // captured.
  if (!canShowPlayers) return "Use Chrome, Edge or the Vimo app.";
  // There is no direct question for tab sound, so a constraint that belongs to it is looked up
  // instead. The desktop app is excluded even if it knows that constraint.
  const sharesTabs =
    !desktopBridge() && "suppressLocalAudioPlayback" in navigator.mediaDevices.getSupportedConstraints();
  return sharesTabs ? "Share a browser tab with its sound, or play the file here." : "Play the file here.";
}

/** Stage for the film that a host brings along: a shared screen or a video file. */
@Component({
  selector: "film-stage",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FillScreenButton, FilmNotice, MatButton, MatIcon, MediaTrackPlayerComponent],
  template: `
    @if (room.sharedTracks.watchPartyVideo; as picture) {
      <watch-party-player [videoTrack]="picture" [audioTrack]="room.sharedTracks.watchPartyAudio ?? null" />
    } @else if (room.filmFile; as file) {
      <video
        #own
        takesMarks
        controls
        controlslist="nofullscreen"
        autoplay
        playsinline
        [src]="file"
        (playing)="showFile(own)"
        (error)="refuseFile()"
      ></video>
    } @else if (room.shownFilm) {
      <film-notice icon="present_to_all" text="Everyone sees your screen here">
        <button matButton="tonal" (click)="room.endFilm()">Stop sharing</button>
      </film-notice>
    } @else if (room.isHostOrCoHost) {
      <film-notice icon="movie" text="What do you want to watch together?">
        <button matButton="filled" (click)="chooser.click()"><mat-icon>video_file</mat-icon>Play a video file</button>
        <button matButton="tonal" (click)="showScreen()"><mat-icon>present_to_all</mat-icon>Show your screen</button>
        <input #chooser hidden type="file" accept="video/*,.mkv" (change)="choose(chooser)" />
      </film-notice>
    } @else {
      <film-notice icon="movie" text="The film appears here when the host shows it" />
    }
    <div class="keys">
      @if (room.filmFile && !room.sharedTracks.watchPartyVideo) {
        <button matButton="tonal" class="vimo-small" (click)="room.endFilm()">
          <mat-icon>close</mat-icon>Stop the film
        </button>
      }
      @if (room.filmFile || room.sharedTracks.watchPartyVideo || fillsScreen(place)) {
        <fill-screen-button [place]="place" />
      }
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      min-height: 0;
    }
    video {
      width: 100%;
      height: 100%;
      min-height: 0;
      border-radius: var(--mat-sys-corner-medium);
      background: #000;
    }
    .keys {
      position: absolute;
      display: flex;
      gap: var(--vimo-space-2);
      top: calc(var(--vimo-space-3) + var(--under-header, 0px));
      right: var(--vimo-space-3);
    }
  `,
})
export class FilmStage implements OnDestroy {
  readonly room = inject(RoomClient);
  readonly #capture = inject(ScreenCapture);
  readonly #toast = inject(ToastService);
  readonly #life = inject(DestroyRef);
  readonly place = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly fillsScreen = fillsScreen;

  choose(chooser: HTMLInputElement) {
    // The list is empty when the picker was cancelled; then the present film stays.
    const [file] = chooser.files ?? [];
    // The address keeps the file available until it is revoked, which SharedFilm does in forget.
    if (file) this.room.filmFile = URL.createObjectURL(file);
  }

  /** Shows my own player's picture to everybody, with its pauses and jumps. */
  showFile(own: HTMLVideoElement) {
    // The playing event comes again after each pause or jump, and the film must not be sent anew
    // for those. Once shownFilm is cleared while the file stays, as when it has run to its end,
    // playing it again shows it again.
    if (this.room.shownFilm) return;
    try {
      void this.room.showFilm(playedBy(own));
    } catch (error) {
      // Capturing the player can throw. The file is dropped so that the stage doesn't go on
      // playing something nobody else sees, and the error still reaches the caller.
      void this.room.endFilm();
      throw error;
    }
  }

  refuseFile() {
    // Ending the film also forgets the file, which brings the host's choices back.
    void this.room.endFilm();
    this.#toast.toast("This browser can't play the file. Choose an .mp4 or .webm", ToastKind.Danger, 5000);
  }

  async showScreen() {
    try {
      const film = await this.#capture.choose({ withSound: true, isFilm: true });
      // Nothing was chosen, which is no error.
      if (!film) return;
      // The picker can stay open for long, and ngOnDestroy can't end a film that doesn't exist
      // yet. Without this the capture would go on with no stage to stop it.
      if (this.#life.destroyed) {
        for (const track of film.getTracks()) track.stop(); // the party has ended meanwhile
        return;
      }
      await this.room.showFilm(film);
      // SharedFilm handles a failed sending itself: it clears shownFilm and shows its own message.
      // Without the first condition, a silent film that failed would get this warning as well.
      if (this.room.shownFilm && !film.getAudioTracks().length)
        this.#toast.toast(`The others don't hear this film. ${wayToSound()}`, ToastKind.Warning, 10_000);
    } catch (error) {
      this.room.handleError(error);
      this.#toast.toast(deviceProblem(error, "screen"), ToastKind.Danger, 6000);
    }
  }

  ngOnDestroy() {
    void this.room.endFilm();
  }
}
