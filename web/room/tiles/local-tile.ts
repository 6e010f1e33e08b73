/*
 * Shows my camera or my shared screen and turns presses and input changes into calls on the room.
 * The getters derive `picture` from the inputs and the room at each change detection, so they hold
 * no state that could grow stale. `isFullScreenView` is fixed in `ngOnInit` and tells the tile
 * that fills the screen from my ordinary one; only the former ends full screen when its track
 * goes. A change of shape reaches the camera after a delay.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { EventKind, GroupLayout } from "../../../protocol/enumerations.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { AppState } from "../../core/app-state.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { largePlaceOf } from "../page/large-place.ts";
import { isWholeScreen } from "../client/screen-capture.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "./full-screen.ts";
import { MediaTrack } from "./media-track.ts";
import { OwnMicrophone } from "./own-microphone.ts";
import { OwnScores } from "./own-scores.ts";
import { ReactionBadges } from "./reaction-badges.ts";
import { TileName } from "./tile-name.ts";
import { TileRow } from "./tile-row.ts";
import { VoiceOf } from "./voice-of.ts";

/**
 * Milliseconds for which the shape has to stay the same before the camera is switched. Changes at
 * 0 and 400 give one switch, at 1400.
 */
const profilePatience = 1000;

/** Me, as the room sees me: my camera, or the screen that I share. */
@Component({
  selector: "app-me",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatIcon, MediaTrack, OwnMicrophone, OwnScores, ReactionBadges, TileName, VoiceOf],
  templateUrl: "./local-tile.html",
  styleUrl: "./tile.css",
})
export class LocalTile implements OnChanges, OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly appState = inject(AppState);
  readonly elRef = inject<ElementRef<HTMLElement>>(ElementRef);
  /**
   * Null where the tile stands outside a row; without `optional` the injection would throw there.
   */
  readonly tileRow = inject(TileRow, { optional: true });
  readonly #fullScreen = inject(FullScreen);

  @Input() name = "";
  @Input() videoTrack: MediaStreamTrack | null = null;
  @Input() audioTrack: MediaStreamTrack | null = null;
  @Input() secondVideoTrack: MediaStreamTrack | null = null;
  @Input() width = 0;
  @Input() isRectangle = false;
  @Input() isSmallHeight = false;
  @Input() checkForFullScreen = false;

  isFullScreenView = false;
  showScore = false;
  #profileSwitchTimeout?: ReturnType<typeof setTimeout>;

  ngOnChanges(changes: SimpleChanges<LocalTile>) {
    // A lost camera ends full screen only if no shared screen is left to fill it. A lost share,
    // below, ends it even while the camera runs.
    if (changes.videoTrack?.previousValue && !this.videoTrack && !this.secondVideoTrack) this.exitFullScreen();
    if (changes.secondVideoTrack?.previousValue && !this.secondVideoTrack) this.exitFullScreen();
    if (changes.isRectangle) this.#switchProfile();
  }

  ngOnInit() {
    const { ME_me, ME_fullScreenPeer } = this.roomClient;
    // Inputs are bound by now, which they aren't in the constructor. The null check keeps two
    // missing peers from counting as a match.
    this.isFullScreenView = this.checkForFullScreen && ME_me !== null && ME_fullScreenPeer === ME_me;
  }

  ngOnDestroy() {
    // Otherwise a tile that is gone could still switch the camera up to a second later.
    clearTimeout(this.#profileSwitchTimeout);
  }

  get layout() {
    return this.isRectangle ? GroupLayout.Rectangle : this.roomClient.layout;
  }

  /**
   * Whether my shared screen belongs in this tile. While the room shows it large it would appear
   * twice, so the tile keeps to the camera, except in the full screen view.
   */
  get sharesHere() {
    const isShownLarge =
      largePlaceOf(this.roomClient) === "sharedScreen" &&
      this.roomClient.ME_fullShareScreenPeerId === this.roomClient.ME_me?.id;
    return this.#queueEntry !== null && (!isShownLarge || this.isFullScreenView);
  }

  get picture() {
    return this.sharesHere ? this.secondVideoTrack : this.videoTrack;
  }

  get role() {
    const { ME_me: me, Event_mode } = this.roomClient;
    // Checked first, so somebody who leads and also presents is marked as host.
    if (leads(me)) return "(Host)";
    return me?.isWebinarPresenter && Event_mode === EventKind.Webinar ? "(Presenter)" : "";
  }

  /**
   * Tries the cases in order: end full screen if it is on, else make my share the large one in a
   * normal room, else fill the screen with me. If none applies, the event travels on to the
   * elements around the tile.
   */
  fullScreen(event: Event) {
    const { roomClient } = this;
    const { ME_me: me } = roomClient;
    if (roomClient.Event_mode === EventKind.Webinar && isMobileWebBrowser) return;
    const isShownLarge = roomClient.ME_fullShareScreenPeerId === me?.id;
    if (this.#fullScreen.isOn) void this.#fullScreen.leave();
    else if (this.#queueEntry && roomClient.Event_mode === EventKind.Normal && !isShownLarge)
      roomClient.addPeerToStartInShareScreenQueueList(this.#queueEntry);
    else if (me && this.picture) void this.#fullScreen.enter(me);
    else return;
    event.stopPropagation();
  }

  exitFullScreen() {
    if (this.isFullScreenView) void this.#fullScreen.leave();
  }

  /**
   * My share as the queue takes it. A track for which `isWholeScreen` holds counts as none, so
   * this tile neither shows nor queues it.
   */
  get #queueEntry() {
    const { ME_me: me } = this.roomClient;
    return me && this.secondVideoTrack && !isWholeScreen(this.secondVideoTrack)
      ? { peerId: me.id, videoTrack: this.secondVideoTrack }
      : null;
  }

  /** Sends a sharper camera for wide tiles on a stage. */
  #switchProfile() {
    const { ME_me: me, Event_mode } = this.roomClient;
    // In a studio, only actors and broadcasters have their camera switched.
    if (Event_mode === EventKind.Studio && !me?.isStudioActor && !me?.isCricketStudioBroadcaster) return;
    clearTimeout(this.#profileSwitchTimeout);
    this.#profileSwitchTimeout = setTimeout(() => {
      // Read when the timer fires, so the settled shape counts and not the one that started the
      // wait.
      const isOnStage = this.isRectangle && !this.isFullScreenView;
      const change = isOnStage
        ? this.roomClient.switchToPresentationProfile()
        : this.roomClient.switchToNormalProfile();
      // Nobody awaits the timer's callback, so a failure has to be passed on here or it would be
      // an unhandled rejection.
      change.catch((error: unknown) => this.roomClient.handleError(error));
    }, profilePatience);
  }
}
