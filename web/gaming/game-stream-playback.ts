/*
 * Plays the game of one player from a stream, with controls for pause, volume and full screen. A
 * `StreamReceiver` is opened once the inputs are there and reports its tracks again and again; the
 * fields `picture` and `sound` follow it, and the template and the notice follow them. `#wasOn`
 * remembers whether the game was ever there, which tells waiting from stopped. When the component
 * goes, the receiver, the observer and the full screen have to be ended.
 */
import { CdkDrag } from "@angular/cdk/drag-drop";
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
  ViewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../core/look/named.ts";
import { noWay } from "../room/client/media-connection.ts";
import { hideWhenIdle } from "../room/page/hide-when-idle.ts";
import { ViewActions } from "../room/control-bar/view-actions.ts";
import { fillScreen, fillsScreen } from "../room/tiles/fill-screen.ts";
import { MediaTrack } from "../room/tiles/media-track.ts";
import { StreamReceiver } from "../studio/watch/stream-receiver.ts";
import { GamePeerWebcamComponent } from "./game-peer-webcam.ts";

/** One player's game, with their face in its corner. It comes back by itself, and says when it is awaited. */
@Component({
  selector: "game-stream-playback",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkDrag, GamePeerWebcamComponent, MatButton, MatIcon, MatIconButton, MediaTrack, Named],
  templateUrl: "./game-stream-playback.html",
  styleUrls: ["../watchparty/player/party-player.css", "./game-stream-playback.css"],
  host: { role: "group", "[attr.aria-label]": "title", "[class.plays]": "picture && !isPaused" },
})
export class GameStreamPlayback implements OnChanges, OnInit, OnDestroy {
  readonly actions = inject(ViewActions);
  /**
   * Read from `actions`, so it has to stand below that field.
   */
  readonly room = this.actions.roomClient;
  readonly #zone = inject(NgZone);

  /** The name under which the game plays. */
  @Input({ required: true }) streamKey = "";
  @Input() isMe = false;
  @Input() peerId = "";
  /** Whether I play, too: then the others' games are silent, and I hear my own on my computer. */
  @Input() isMeStreaming = false;
  @ViewChild("frame", { static: true }) screen!: ElementRef<HTMLElement>;

  webrtcLoader: StreamReceiver | null = null;
  picture: MediaStreamTrack | null = null;
  sound: MediaStreamTrack | null = null;
  volumeLevel = 1;
  isPaused = false;
  /** Whether it is the game that a phone shows, or has shown last: only that one is heard there. */
  isInSight = true;
  /**
   * Set with the first tracks and not taken back when they go, so that `notice` can tell a game
   * that stopped from one that never came.
   */
  #wasOn = false;
  readonly #sight = new IntersectionObserver(
    (moments) => {
      // One call can bring several moments, in order of time. The last one tells how things are
      // now.
      const { boundingClientRect: place, intersectionRatio: part } = moments.at(-1) as IntersectionObserverEntry;
      if (place.width) this.isInSight = part >= 0.5; // without a place something else has the games'
    },
    { threshold: 0.5 },
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    hideWhenIdle(host, host, 3000);
    this.#sight.observe(host);
  }

  ngOnInit() {
    // Not in the constructor, as `streamKey` is an input and has no value there yet.
    this.loadWebRTCLoader();
  }

  ngOnChanges({ isMeStreaming }: SimpleChanges<GameStreamPlayback>) {
    // Acts only when this input itself changed, or any other change of an input would undo the
    // volume that the viewer has set.
    if (isMeStreaming) this.volumeLevel = this.isMeStreaming ? 0 : 1;
  }

  ngOnDestroy() {
    // Asks first, so that another element that fills the screen isn't sent back when this game
    // goes.
    if (this.isFullScreen) void document.exitFullscreen();
    this.#sight.disconnect();
    this.destroyWebRtcLoader();
  }

  loadWebRTCLoader() {
    // Closes the receiver in use, so that calling this again doesn't leave two of them running.
    this.destroyWebRtcLoader();
    // The receiver's news is handled in Angular's zone, so that a change detection follows and the
    // new tracks show.
    this.webrtcLoader = new StreamReceiver(this.room.Game_ServerBaseUrl + this.streamKey, (tracks) =>
      this.#zone.run(() => {
        this.picture = tracks.find(({ kind }) => kind === "video") ?? null;
        this.sound = tracks.find(({ kind }) => kind === "audio") ?? null;
        // New tracks start playing even if the former ones were paused.
        this.isPaused = false;
        // An empty list doesn't count, and `||=` keeps a true from before. After tracks came and
        // went it is still true.
        this.#wasOn ||= tracks.length > 0;
      }),
    );
  }

  destroyWebRtcLoader() {
    this.webrtcLoader?.close();
    this.webrtcLoader = null;
  }

  get title() {
    // A peer whom the room doesn't know gives "Somebody’s game".
    return this.isMe ? "Your game" : `${this.room.peerOf(this.peerId)?.displayName ?? "Somebody"}’s game`;
  }

  get notice() {
    // A blocked connection goes first, as waiting wouldn't help there.
    if (this.webrtcLoader?.isBlocked) return noWay;
    const title = this.isMe ? "your game" : this.title;
    // For one's own game it first reads "Waiting for your game…" and, after it has played once,
    // "Your game has stopped." and so on. Only the second form begins with a capital, hence the
    // two wordings.
    if (this.#wasOn) return `${this.isMe ? "Your game" : title} has stopped. It continues here when it is back.`;
    return `Waiting for ${title}…`;
  }

  togglePlayPause() {
    this.isPaused = !this.isPaused;
  }

  audioVolumeChange(level: number) {
    this.volumeLevel = level;
  }

  fullScreen(event: Event) {
    // Keeps the press from also reaching handlers on the elements around the button.
    event.stopPropagation();
    const screen = this.screen.nativeElement;
    // Leaves the full screen whichever element has it, not just this frame. The video is looked up
    // at the press because it may come and go, and is null without a picture.
    if (document.fullscreenElement) void document.exitFullscreen();
    else fillScreen(screen, screen.querySelector("video"));
  }

  get isFullScreen() {
    return fillsScreen(this.screen.nativeElement);
  }
}
