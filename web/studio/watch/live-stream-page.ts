import { ChangeDetectionStrategy, Component, DestroyRef, inject, Input, NgZone, type OnInit } from "@angular/core";
import { viewerPath } from "../../../protocol/stream-viewing.ts";
import { AppState } from "../../core/app-state.ts";
import { noWay } from "../../room/client/media-connection.ts";
import { RoomNotice } from "../../room/page/room-notice.ts";
import { SoundButton } from "../../room/page/sound-gate.ts";
import { MediaTrack } from "../../room/tiles/media-track.ts";
import { VideoPlayer } from "../../room/tiles/video-player.ts";
import { StreamReceiver } from "./stream-receiver.ts";

/** Shows what a webinar streams to this platform, to everybody with its link. */
@Component({
  selector: "live-stream-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MediaTrack, RoomNotice, SoundButton, VideoPlayer],
  template: `
    @if (receiver?.isBlocked) {
      <room-notice icon="wifi_off" heading="The stream doesn't get through" [text]="noWay" />
    } @else if (picture) {
      <video-player role="img" aria-label="Live stream" [videoTrack]="picture" />
    } @else if (wasOnAir) {
      <room-notice icon="sensors" heading="The stream has stopped" text="It continues here if it comes back." />
    } @else {
      <room-notice icon="sensors" heading="Nothing is live yet" text="The stream begins here by itself." />
    }
    @if (sound) {
      <audio [mediaTrack]="sound"></audio>
    }
    <sound-button />
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      display: grid;
      background: var(--mat-sys-background);
      color: var(--mat-sys-on-surface);
    }
    video-player {
      --fit: contain;
      min-height: 0;
      background: #000;
    }
  `,
})
export class LiveStreamPage implements OnInit {
  readonly #appState = inject(AppState);
  readonly #zone = inject(NgZone);
  readonly #destroyed = inject(DestroyRef);
  @Input({ required: true }) stream = "";
  readonly noWay = noWay;
  receiver: StreamReceiver | null = null;
  picture: MediaStreamTrack | null = null;
  sound: MediaStreamTrack | null = null;
  wasOnAir = false;

  constructor() {
    document.documentElement.classList.add("vimo-dark");
    this.#destroyed.onDestroy(() => document.documentElement.classList.remove("vimo-dark"));
  }

  ngOnInit() {
    const platform = new URL(this.#appState.RestUrl || "/", location.href).href.replace(/^http/, "ws");
    const receiver = (this.receiver = new StreamReceiver(new URL(viewerPath + this.stream, platform).href, (tracks) =>
      this.#zone.run(() => this.#show(tracks)),
    ));
    this.#destroyed.onDestroy(() => receiver.close());
  }

  #show(tracks: MediaStreamTrack[]) {
    this.picture = tracks.find(({ kind }) => kind === "video") ?? null;
    this.sound = tracks.find(({ kind }) => kind === "audio") ?? null;
    this.wasOnAir ||= tracks.length > 0;
  }
}
