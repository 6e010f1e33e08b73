/*
 * Keeps a live picture from a WebRTC streamer running. A new link starts a connection; when one
 * fails, or an established one is lost, StartWRTC runs again. At most one streamer is current,
 * held in webRtcServer, and StopWRTC ends it along with a waiting retry before the next begins.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  type OnDestroy,
  ViewChild,
} from "@angular/core";
import { FillScreenButton } from "../../room/tiles/fill-screen-button.ts";
import { StreamLoader } from "../player/stream-loader.ts";
import { FilmNotice } from "./film-notice.ts";
import { MediaTrackPlayerComponent } from "./media-track-player.ts";
import { WebRtcStreamer } from "./webrtc-streamer.ts";

/**
 * Milliseconds before the first retry. The pause doubles after each failure up to the longest: 2,
 * 4, 8, 16, then 30 seconds.
 */
const firstPause = 2000;
const longestPause = 30_000;

/** The live picture of a WebRTC streamer. */
@Component({
  selector: "streamer-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FillScreenButton, FilmNotice, MediaTrackPlayerComponent],
  template: `
    <watch-party-player [hidden]="hasFailed" />
    @if (hasFailed) {
      <film-notice icon="error" text="The streamer doesn't answer. Trying again…" />
    }
    <fill-screen-button [place]="place" />
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      min-height: 0;
    }
    [hidden] {
      display: none;
    }
    fill-screen-button {
      position: absolute;
      top: calc(var(--vimo-space-3) + var(--under-header, 0px));
      right: var(--vimo-space-3);
    }
  `,
})
export class StreamerPlayer implements OnDestroy {
  readonly #streams = inject(StreamLoader);
  readonly place = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Static, and therefore hidden rather than removed in the template on failure: setTrack needs
   * the same player when a later try succeeds.
   */
  @ViewChild(MediaTrackPlayerComponent, { static: true }) player!: MediaTrackPlayerComponent;
  hasFailed = false;
  webRtcServer: WebRtcStreamer | null = null;
  #link = "";
  #retry: ReturnType<typeof setTimeout> | undefined;
  #pause = firstPause;

  @Input({ required: true }) set link(link: string) {
    // Paths such as "/api/call" are appended later, so "host//" has to become "host".
    this.#link = link.replace(/\/+$/, "");
    void this.StartWRTC();
  }

  async StartWRTC() {
    this.StopWRTC();
    const streamer = (this.webRtcServer = new WebRtcStreamer(this.#streams, () => void this.StartWRTC()));
    try {
      await streamer.connect(this.#link);
      this.player.setTrack(streamer.stream);
      // Cleared only here, so the notice stays up during retries instead of flickering.
      this.hasFailed = false;
      this.#pause = firstPause;
    } catch (error) {
      // StopWRTC closes the old connection, which can make its pending connect reject. That late
      // failure must not start a retry beside the current streamer.
      if (this.webRtcServer !== streamer) return; // another link, or none, is wanted by now
      console.error("[watch party]", error);
      this.hasFailed = true;
      this.#retry = setTimeout(() => void this.StartWRTC(), this.#pause);
      this.#pause = Math.min(this.#pause * 2, longestPause);
    }
  }

  StopWRTC() {
    clearTimeout(this.#retry);
    this.webRtcServer?.disconnect();
    this.webRtcServer = null;
  }

  ngOnDestroy() {
    this.StopWRTC();
  }
}
