/*
 * Covers the window with one person's presentation, a remote tile or one's own tile, chosen anew
 * from the room's state at each check. `isPresenting` goes first, then `peer`, and one's own tile
 * is what remains. Each check also compares `isPresenting` with its value at the previous one, to
 * leave when a presentation ends. Destroying the view ends the browser's full screen as well,
 * whatever the cause.
 */
import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  ElementRef,
  inject,
  type OnDestroy,
  ViewChild,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { RecordingPillComponent } from "../../recording/indicators.ts";
import { WhiteBoard } from "../../whiteboard/screen/white-board.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "../tiles/full-screen.ts";
import { LocalTile } from "../tiles/local-tile.ts";
import { RemoteTile } from "../tiles/remote-tile.ts";
import { PresentationVideoPlayerComponent } from "./presentation-player.ts";

/** One person over the whole window. */
@Component({
  selector: "full-screen-view",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    LocalTile,
    MatIcon,
    MatIconButton,
    PresentationVideoPlayerComponent,
    RecordingPillComponent,
    RemoteTile,
    WhiteBoard,
  ],
  // For phones whose full screen doesn't end by itself. A popup closes first.
  host: { "(document:keydown.escape)": "$event.defaultPrevented || fullScreen.leave()" },
  template: `
    @if (isPresenting) {
      <presentation-player
        [videoTrack]="roomClient.ME_presentationVideoTrack"
        [controls]="false"
        [isOverlayVideo]="true"
      />
    } @else if (peer; as peer) {
      <app-peer
        [peer]="peer"
        [producingAudio]="peer.isProducingAudio"
        [producingVideo]="peer.isProducingVideo"
        [sharingScreen]="peer.isSharingScreen"
        [producingPresentationAudio]="peer.isProducingPresentationAudio"
        [producingPresentationVideo]="peer.isProducingPresentationVideo"
        [totalVideoCount]="1"
        [checkForFullScreen]="true"
      />
    } @else {
      <app-me
        [name]="roomClient.ME_me?.displayName ?? ''"
        [videoTrack]="roomClient.ME_videoTrack"
        [audioTrack]="roomClient.ME_audioTrack"
        [secondVideoTrack]="roomClient.ME_secondVideoTrack"
        [checkForFullScreen]="true"
      />
    }
    @if (roomClient.whiteBoardOpen && roomClient._transparentWb) {
      @defer (on immediate) {
        <white-board />
      }
    }
    @if (roomClient.isRecordedByOthers) {
      <recording-indicator />
    }
    <button #leave matIconButton aria-label="Leave full screen" (click)="fullScreen.leave()">
      <mat-icon>fullscreen_exit</mat-icon>
    </button>
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      z-index: var(--vimo-z-float);
      display: grid;
      background: #000;
    }
    recording-indicator {
      position: absolute;
      top: var(--vimo-space-4);
      left: var(--vimo-space-4);
    }
    button {
      position: absolute;
      z-index: var(--vimo-z-tile-badge); /* above marks */
      right: var(--vimo-space-4);
      bottom: var(--vimo-space-4);
      background: var(--vimo-tile-chip);
      color: var(--vimo-on-tile-chip);
    }
  `,
})
export class FullScreenView implements AfterViewInit, DoCheck, OnDestroy {
  /**
   * Reads the element, as the reference on a Material button would otherwise give the component,
   * which isn't the DOM node. It is set from `ngAfterViewInit` on.
   */
  @ViewChild("leave", { read: ElementRef }) leaveButton!: ElementRef<HTMLButtonElement>;
  readonly roomClient = inject(RoomClient);
  readonly fullScreen = inject(FullScreen);
  /**
   * What `isPresenting` was at the previous check. It starts as false, so a view opened on a plain
   * camera isn't closed for lack of a presentation.
   */
  #showedPresentation = false;

  ngAfterViewInit() {
    // Moves the keyboard's focus from the page below, now covered, to the button that leads back.
    this.leaveButton.nativeElement.focus();
  }

  /** Leaves full screen when that person has left, or the connection is lost. */
  ngOnDestroy() {
    // `exitFullscreen` rejects when the document is no longer in full screen. The empty catch
    // keeps that from becoming an unhandled rejection.
    if (document.fullscreenElement) void document.exitFullscreen().catch(() => {}); // it may be ending already
  }

  /** Ends full screen with the presentation for which it was opened. */
  ngDoCheck() {
    // Only the change from true to false counts. Leaving waits for a microtask, because this runs
    // in the middle of change detection, where changing state that was already checked would be an
    // error or go unnoticed.
    if (this.#showedPresentation && !this.isPresenting) queueMicrotask(() => void this.fullScreen.leave());
    // Has to follow the comparison above, which needs the old value. As it is false after the end,
    // further checks don't ask to leave again.
    this.#showedPresentation = this.isPresenting;
  }

  /** Whether it shows a presentation, with its presenter's camera on top. */
  get isPresenting() {
    const { ME_me, ME_fullScreenPeer, ME_presentationVideoTrack, awaitedPresenter } = this.roomClient;
    // Compares the records themselves. If both are missing they are equal too, but then the second
    // condition is false.
    const isMine = ME_fullScreenPeer === ME_me && ME_me?.isProducingPresentation === true;
    // An awaited presenter counts before their record says that they produce video, so that full
    // screen doesn't end in between while there is a track.
    const isTheirs = this.peer?.isProducingPresentationVideo === true || this.peer?.id === awaitedPresenter;
    return ME_presentationVideoTrack !== null && (isMine || isTheirs);
  }

  /**
   * Looks the person up by id each time instead of using the stored record. When `peerOf` finds
   * nobody, the template falls through to one's own tile.
   */
  get peer(): PeerRecord | undefined {
    const { ME_fullScreenPeer: shown } = this.roomClient;
    return shown ? this.roomClient.peerOf(shown.id) : undefined;
  }
}
