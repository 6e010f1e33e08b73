/*
 * Opens a `StreamReceiver` for the stream named in the address, and puts the tracks it reports
 * into one video element. An empty list of tracks means that nothing is on: the video is hidden,
 * and a notice says whether the stream has stopped or hasn't begun. A blocked connection goes
 * before both. `SoundGate` starts the player and is told to forget it when the tracks end.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  Input,
  NgZone,
  type OnInit,
  viewChild,
} from "@angular/core";
import { viewerPath } from "../../../protocol/stream-viewing.ts";
import { AppState } from "../../core/app-state.ts";
import { noWay } from "../../room/client/media-connection.ts";
import { RoomNotice } from "../../room/page/room-notice.ts";
import { SoundButton, SoundGate } from "../../room/page/sound-gate.ts";
import { StreamReceiver } from "./stream-receiver.ts";

/** Shows what a webinar streams to this platform, to everybody with its link. */
@Component({
  selector: "live-stream-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [RoomNotice, SoundButton],
  template: `
    @if (receiver?.isBlocked) {
      <room-notice icon="wifi_off" heading="The stream doesn't get through" [text]="noWay" />
    } @else if (wasOnAir && !isOnAir) {
      <room-notice icon="sensors" heading="The stream has stopped" text="It continues here if it comes back." />
    } @else if (!isOnAir) {
      <room-notice icon="sensors" heading="Nothing is live yet" text="The stream begins here by itself." />
    }
    <video #player controls playsinline aria-label="Live stream" [hidden]="!isOnAir || receiver?.isBlocked"></video>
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
    video {
      width: 100%;
      height: 100%;
      min-height: 0;
      background: #000;
    }
    [hidden] {
      display: none;
    }
  `,
})
export class LiveStreamPage implements OnInit {
  readonly #appState = inject(AppState);
  readonly #zone = inject(NgZone);
  readonly #destroyed = inject(DestroyRef);
  readonly #gate = inject(SoundGate);
  /**
   * The element is hidden rather than taken out when nothing is on, because `#show` needs it
   * whenever tracks come or go.
   */
  readonly player = viewChild.required<ElementRef<HTMLVideoElement>>("player");
  @Input({ required: true }) stream = "";
  readonly noWay = noWay;
  receiver: StreamReceiver | null = null;
  isOnAir = false;
  wasOnAir = false;

  constructor() {
    document.documentElement.classList.add("vimo-dark");
    this.#destroyed.onDestroy(() => document.documentElement.classList.remove("vimo-dark"));
  }

  ngOnInit() {
    // An empty `RestUrl` means the page's own origin. Replacing just the leading "http" turns http
    // into ws and https into wss.
    const platform = new URL(this.#appState.RestUrl || "/", location.href).href.replace(/^http/, "ws");
    // Made here and not in the constructor, as `stream` has no value before the inputs are set.
    // The receiver connects as soon as it is made.
    const receiver = (this.receiver = new StreamReceiver(new URL(viewerPath + this.stream, platform).href, (tracks) =>
      this.#zone.run(() => this.#show(tracks)),
    ));
    // The receiver is closed first, and then the player lets go of its tracks.
    this.#destroyed.onDestroy(() => {
      receiver.close();
      this.#show([]);
    });
  }

  #show(tracks: MediaStreamTrack[]) {
    const { nativeElement: player } = this.player();
    this.isOnAir = tracks.length > 0;
    // Stays true once set, so that a later pause reads as a stream that has stopped.
    this.wasOnAir ||= this.isOnAir;
    player.srcObject = this.isOnAir ? new MediaStream(tracks) : null;
    if (this.isOnAir) void this.#gate.playOn(player);
    else this.#gate.forget(player);
  }
}
