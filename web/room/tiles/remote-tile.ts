/*
 * Shows a shared screen or a camera, read from tracks that the room client keeps by peer id, and
 * asks for the video size that suits the tile. Each check by Angular runs `setLayer`, which
 * compares the size that fits now with the last one and asks through `TileSight`. `picture`
 * decides what is played and also whether full screen may be entered. The element is registered
 * with `TileSight` in `ngOnInit` and released in `ngOnDestroy`, along with the waiting timer.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  ElementRef,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from "@angular/core";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { EventKind, GroupLayout } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { AppState } from "../../core/app-state.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { WebinarService } from "../../webinar/webinar-service.ts";
import { crowd } from "../client/video-layers.ts";
import { largePlaceOf } from "../page/large-place.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "./full-screen.ts";
import { chooseLayer } from "./layer-choice.ts";
import { MediaTrack } from "./media-track.ts";
import { microphoneState } from "./peer-indicators.ts";
import { PeerMicrophone } from "./peer-microphone.ts";
import { PeerToolbar } from "./peer-toolbar.ts";
import { hasSigns, ReactionBadges } from "./reaction-badges.ts";
import { ShareScreenView } from "./share-screen-view.ts";
import { TileName } from "./tile-name.ts";
import { TileRow } from "./tile-row.ts";
import { TileSight } from "./tile-sight.ts";
import { VoiceOf } from "./voice-of.ts";

/**
 * Milliseconds for which a new size has to go on fitting before it is asked for, so a tile being
 * resized doesn't ask at each step.
 */
const layerPatience = 2000;

/** Another person's camera or screen, and what can be done about them. `room-voices` plays their voice. */
@Component({
  selector: "app-peer",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Avatar,
    MatProgressSpinner,
    MediaTrack,
    PeerMicrophone,
    PeerToolbar,
    ReactionBadges,
    ShareScreenView,
    TileName,
    VoiceOf,
  ],
  templateUrl: "./remote-tile.html",
  styleUrl: "./tile.css",
  host: { "(click)": "openMobileShareScreen($event)" },
})
export class RemoteTile implements DoCheck, OnChanges, OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly appState = inject(AppState);
  readonly webinar = inject(WebinarService);
  readonly microphoneState = microphoneState;
  readonly hasSigns = hasSigns;
  readonly elRef = inject<ElementRef<HTMLElement>>(ElementRef);
  /**
   * Null for a tile that stands outside a `tileRow`.
   */
  readonly tileRow = inject(TileRow, { optional: true });
  readonly #sight = inject(TileSight);
  readonly #fullScreen = inject(FullScreen);

  @Input({ required: true }) peer!: PeerRecord;
  @Input() isStagePeer = false;
  @Input() isRectangle = false;
  @Input() width = 0;
  @Input() producingAudio = false;
  @Input() producingVideo = false;
  @Input() sharingScreen = false;
  @Input() producingPresentationAudio = false;
  @Input() producingPresentationVideo = false;
  @Input() bInviteOptionVisible = false;
  @Input() isSmallHeight = false;
  @Input() isDisableVolumeControls = false;
  @Input() checkForFullScreen = false;
  @Input() totalVideoCount: number | undefined;
  @Input() isWebinarPanelist = false;

  /** Whether the tile was pointed at or focused. Before, it needs no toolbar, which halves the time for a crowd. */
  isMet = false;
  showScore = false;
  mobileShareScreenOpen = false;
  isFullScreenView = false;
  /** The size that was last asked for, from 1 to 3. */
  currentSetLayer: number | null = null;
  /** The size that would fit since the last redraw. */
  #suited: number | null = null;
  #widthChangeTimeout?: ReturnType<typeof setTimeout>;
  #unwatch?: () => void;

  /**
   * The listeners are added outside Angular's zone, so a pointer crossing the tile causes no
   * change detection by itself. `meet` goes back into the zone for the one change that must be
   * drawn, and `once` removes each listener after its first event.
   */
  constructor() {
    const zone = inject(NgZone);
    const meet = () => zone.run(() => (this.isMet = true));
    zone.runOutsideAngular(() => {
      for (const sign of ["pointerenter", "focusin"])
        this.elRef.nativeElement.addEventListener(sign, meet, { once: true });
    });
  }

  /**
   * A camera that stops ends full screen only if no share track is left to fill it, while a share
   * that stops ends it even if the camera goes on.
   */
  ngOnChanges(changes: SimpleChanges<RemoteTile>) {
    if (changes.producingVideo && !this.producingVideo && !this.share) this.exitFullScreen();
    if (changes.sharingScreen && !this.sharingScreen) this.exitFullScreen();
  }

  /**
   * Runs before the first `ngDoCheck`, so the element is already watched when the first size is
   * asked for.
   */
  ngOnInit() {
    const { roomClient, peer } = this;
    this.isFullScreenView = this.checkForFullScreen && roomClient.ME_fullScreenPeer?.id === peer.id;
    this.#unwatch = this.#sight.watch(this.elRef.nativeElement, peer.id);
  }

  ngDoCheck() {
    this.setLayer();
  }

  ngOnDestroy() {
    clearTimeout(this.#widthChangeTimeout);
    this.#unwatch?.();
  }

  get layout() {
    return this.isRectangle ? GroupLayout.Rectangle : this.roomClient.layout;
  }

  get camera() {
    return this.roomClient.PS_peersVideoTracks[this.peer.id];
  }

  get share() {
    return this.roomClient.PS_peersSScreenTracks[this.peer.id];
  }

  get role() {
    const { peer, roomClient } = this;
    if (leads(peer)) return "(Host)";
    const isPresenter = peer.isWebinarPresenter && !peer.isCoHost && roomClient.Event_mode === EventKind.Webinar;
    return isPresenter ? "(Presenter)" : "";
  }

  /** Whether the tile shows their screen. Not if the room shows it large. */
  get sharesHere() {
    if (!this.share) return false;
    const isShownLarge =
      largePlaceOf(this.roomClient) === "sharedScreen" && this.roomClient.ME_fullShareScreenPeerId === this.peer.id;
    // The full-screen view shows the screen even while the room counts it as large.
    return !isShownLarge || this.isFullScreenView;
  }

  /**
   * Video turned off on this side hides the shared screen as well as the camera; otherwise the
   * screen goes before the camera.
   */
  get picture() {
    const { id } = this.peer;
    const isOffHere = this.roomClient.PS_peersVideoDisabledLocallyStatus[id];
    return isOffHere ? undefined : this.sharesHere ? this.share : this.camera;
  }

  get #isInMyGroup() {
    const { GS_myGroupId } = this.roomClient;
    return GS_myGroupId !== null && this.peer.iGroupId === GS_myGroupId;
  }

  setVolume(volume: number) {
    this.roomClient.PS_webinarPeersVolumeStatus[this.peer.id] = volume;
  }

  /** Asks for the size that fits: the first time at once, later only after a while. */
  setLayer() {
    const layer = this.#suitingLayer;
    if (layer === this.#suited) return;
    // Noted before anything is asked, so later checks with the same size return early and don't
    // restart the timer. Say 1 was asked for, then 3 fits and a second later 2: the wait for 3 is
    // dropped, and 2 is asked for two seconds after it began to fit.
    this.#suited = layer;
    clearTimeout(this.#widthChangeTimeout);
    if (!layer) return;
    const ask = () => {
      this.currentSetLayer = layer;
      this.#sight.setLayer(this.elRef.nativeElement, layer);
    };
    if (this.currentSetLayer === null) ask();
    else this.#widthChangeTimeout = setTimeout(ask, layerPatience);
  }

  get #suitingLayer() {
    const { peer, roomClient } = this;
    const { ME_me, myGroupViewEnable, GS_myGroupPeers, Event_mode, PS_peersVideoConsumers } = roomClient;
    // Except for whoever makes the programme, which asks for the size that it needs.
    const isDirected = ME_me?.isCricketStudioBroadcaster === true;
    if (!isDirected && (peer.isStudioActor || peer.isCricketStudioBroadcaster)) return 3;
    // `sizes` is undefined for as long as there is no consumer for this person's video. Being in
    // my group counts only while the group view is on and its list of peers is shorter than
    // `crowd`.
    return chooseLayer({
      totalVideoCount: this.totalVideoCount,
      width: this.width,
      sizes: PS_peersVideoConsumers[peer.id]?.sizes,
      isInShownGroup: myGroupViewEnable && GS_myGroupPeers.length < crowd && this.#isInMyGroup,
      isOnStage: this.isStagePeer,
      isForCrowd: Event_mode === EventKind.Webinar,
    });
  }

  disablePeerVideoLocally() {
    const { roomClient, peer } = this;
    if (peer.isVideoDisabledByHost) return;
    roomClient.disablePeerVideoLocally(peer.id);
    this.exitFullScreen();
  }

  enablePeerVideoLocally() {
    const { roomClient, peer } = this;
    if (peer.isVideoDisabledByHost) return;
    roomClient.enablePeerVideoLocally(peer.id);
  }

  openMobileShareScreen(event: Event) {
    if (!isMobileWebBrowser || !this.sharesHere || (event.target as Element).closest("a, button")) return;
    event.stopPropagation();
    this.mobileShareScreenOpen = true;
  }

  /**
   * The order matters: an open full screen can be left even if the picture has gone meanwhile,
   * while entering needs one. Somebody who shares and stands second or later in the list of
   * sharers is put into the queue instead; the first one, skipped by `slice(1)`, goes to full
   * screen.
   */
  toggleFullScreen(event: Event) {
    const { roomClient, peer, share } = this;
    if (roomClient.Event_mode === EventKind.Webinar && isMobileWebBrowser) return;
    if (this.#fullScreen.isOn) void this.#fullScreen.leave();
    else if (!this.picture) return;
    else if (share && roomClient.ME_shareScreenPeerList.slice(1).some(({ peerId }) => peerId === peer.id))
      roomClient.addPeerToStartInShareScreenQueueList({ peerId: peer.id, videoTrack: share });
    else void this.#fullScreen.enter(peer);
    event.stopPropagation();
  }

  /**
   * Does nothing in a tile that isn't the full-screen view, so one whose video stops doesn't end
   * somebody else's full screen.
   */
  exitFullScreen() {
    if (this.isFullScreenView) void this.#fullScreen.leave();
  }
}
