/*
 * Plays the recording of one past watch party and reports when its viewing begins and ends. What
 * to play comes from the browser's history state, read once while the component is built; if that
 * doesn't fit the schema, the page shows a hint and reports nothing. The link then decides between
 * the embedded YouTube player and the party player.
 */
import { ChangeDetectionStrategy, Component, inject, type OnDestroy, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import * as v from "valibot";
import { youTubeIdOf } from "../../../protocol/video-link.ts";
import { goToLanding } from "../../core/navigation/landing.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { SoundButton } from "../../room/page/sound-gate.ts";
import { EmbeddedVideo } from "../live/embedded-video.ts";
import { FilmNotice } from "../live/film-notice.ts";
import { PartyPlayer } from "../player/party-player.ts";

/** What the link's page leaves in the browser's history, so that it outlives a reload. */
const recording = v.object({ eventId: v.number(), eventName: v.nullish(v.string(), ""), vodLink: v.string() });

/** The recording of a watch party, for one viewer. */
@Component({
  selector: "recording-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EmbeddedVideo, FilmNotice, MatButton, MatIcon, PartyPlayer, SoundButton],
  host: { class: "film", "(window:pagehide)": "tellEnd()" },
  template: `
    <header>
      <h1 class="cut grow">{{ recording?.eventName }}</h1>
      <button matButton="tonal" class="vimo-small vimo-danger" (click)="close()">
        <mat-icon>close</mat-icon>Stop Watch Party
      </button>
    </header>
    @if (!recording) {
      <film-notice icon="movie" text="Choose a watch party among your past events, or in Public Events" />
    } @else if (isVideoPage) {
      <embedded-video [link]="recording.vodLink" />
    } @else {
      <party-player [link]="recording.vodLink" />
    }
    <sound-button />
  `,
  styleUrl: "./film-page.css",
})
export class WatchPartyVideoPageComponent implements OnInit, OnDestroy {
  readonly #eventRemote = inject(EventRemote);
  /**
   * Here the name means the value read from history; inside #handedOver the bare name is the
   * schema above. Private methods exist before fields are set, so this call works, but isVideoPage
   * must come after it.
   */
  readonly recording = this.#handedOver();
  readonly isVideoPage = youTubeIdOf(this.recording?.vodLink ?? "") !== null;
  #isTold = false;

  constructor() {
    document.documentElement.classList.add("vimo-dark");
  }

  ngOnInit() {
    if (this.recording)
      this.#eventRemote.playWatchParty(this.recording.eventId).catch(this.#eventRemote.handleException);
  }

  ngOnDestroy() {
    // The class sits on the root element, outside this component, so it would stay on for later
    // pages.
    document.documentElement.classList.remove("vimo-dark");
    this.tellEnd();
  }

  close() {
    goToLanding();
  }

  tellEnd() {
    // Both pagehide and ngOnDestroy lead here, and one can follow the other. The flag is set
    // before the request goes out, so a second call sends nothing.
    if (!this.recording || this.#isTold) return;
    this.#isTold = true;
    this.#eventRemote.stopWatchParty(this.recording.eventId).catch(this.#eventRemote.handleException);
  }

  #handedOver() {
    const read = v.safeParse(recording, history.state);
    return read.success ? read.output : null;
  }
}
