/*
 * Shows one shared screen, magnified in its place or, in mobile mode, opened over the page to be
 * pinched and panned. Pointer events pass through the `mobilePointer` methods into one `Pinch`,
 * which is reset when the view opens, closes, changes its fit or is resized. Opening locks the
 * scrolling of the body and closing restores it, so the two must stay paired, also when the
 * component is destroyed. The watch in `TileSight` follows `peerId`, and stages are fitted again
 * after the component comes and after it goes.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { isMobileWebBrowser } from "../../core/device.ts";
import { RecordingPillComponent } from "../../recording/indicators.ts";
import { ShownWidths } from "../client/shown-widths.ts";
import { RoomClient } from "../room-client.ts";
import { FullScreen } from "./full-screen.ts";
import { Magnified } from "./magnified.ts";
import { MediaTrack } from "./media-track.ts";
import { Pinch } from "./pinch.ts";
import { TileSight } from "./tile-sight.ts";

/** A person's screen, large. It is magnified and dragged with a mouse, or pinched on a phone. */
@Component({
  selector: "share-screen-view",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Magnified, MatIcon, MatIconButton, MediaTrack, RecordingPillComponent],
  templateUrl: "./share-screen-view.html",
  styleUrls: ["./magnified.css", "./share-screen-view.css"],
  host: {
    "(click)": "openMobileFullScreen($event)",
    "(document:keydown.escape)": "closeMobileFullScreen()",
    "(window:resize)": "onMobileViewportResize()",
  },
})
export class ShareScreenView implements OnChanges, OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly fullScreenMode = inject(FullScreen);
  readonly #sight = inject(TileSight);
  readonly #widths = inject(ShownWidths);
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  @Input() peerId = "";
  @Input() videoTrack: MediaStreamTrack | null = null;
  @Input() mobileMode = false;
  @Input() startMobileFullScreen = false;
  @Input() hasControls = true;
  /** Whether it is presented to the whole room, from the stage. */
  @Input() isPresentation = false;
  readonly isPhone = isMobileWebBrowser;
  @Output() readonly mobileFullScreenClosed = new EventEmitter<void>();
  /** Emits its width divided by its height, whenever that changes. */
  @Output() readonly shape = new EventEmitter<number>();

  @ViewChild("player") player!: ElementRef<HTMLVideoElement>;
  @ViewChild("boundary") videoBoundaryPlayer!: ElementRef<HTMLElement>;

  sharerDisplayName = "";

  @ViewChild(Magnified) magnified?: Magnified;
  bDisplayzoomcontrolSelectionMenu = false;

  mobileFullScreen = false;
  mobileObjectFit: "contain" | "cover" = "contain";
  readonly pinch = new Pinch();
  #bodyOverflowBefore = "";
  #mobileOpenTimer?: ReturnType<typeof setTimeout>;
  #unwatch?: () => void;

  /**
   * The old watch ends before the next begins, as the host element stays the same for a new
   * sharer. If the sharer isn't found, the last name is kept.
   */
  ngOnChanges(changes: SimpleChanges<ShareScreenView>) {
    if (!changes.peerId) return;
    const { ME_me: me } = this.roomClient;
    const sharer = this.peerId === me?.id ? me : this.roomClient.peerOf(this.peerId);
    this.sharerDisplayName = sharer?.displayName ?? this.sharerDisplayName;
    this.#unwatch?.();
    this.#unwatch = this.#sight.watch(this.#host, this.peerId, "screen");
  }

  ngOnInit() {
    this.#refitStages();
    // The timer lets the current round of change detection end before the state changes;
    // `ngOnDestroy` cancels it if the component goes first.
    if (this.mobileMode && this.startMobileFullScreen)
      this.#mobileOpenTimer = setTimeout(() => {
        this.openMobileFullScreen();
      });
  }

  ngOnDestroy() {
    clearTimeout(this.#mobileOpenTimer);
    // Gives the page its scrolling back and tells listeners, in case the component goes while the
    // view is open.
    this.closeMobileFullScreen();
    this.#unwatch?.();
    this.#refitStages();
  }

  /** Whether the last picture stays, as its presenter has lost the connection and is expected back. */
  get isStill() {
    return this.isPresentation && this.roomClient.awaitedPresenter !== null;
  }

  setZoomVideoSpeed(factor: number) {
    this.magnified?.magnify(factor);
  }

  resized() {
    const { videoWidth, videoHeight } = this.player.nativeElement;
    // Both are 0 until the video's size is known, which would give no usable ratio. A picture of
    // 1920 by 1080 emits about 1.78.
    if (videoWidth && videoHeight) this.shape.emit(videoWidth / videoHeight);
  }

  fullScreen(event: Event) {
    const { ME_me: me } = this.roomClient;
    if (this.fullScreenMode.isOn) {
      event.stopPropagation();
      void this.fullScreenMode.leave();
      return;
    }
    const sharer = this.peerId === me?.id ? me : this.roomClient.peerOf(this.peerId);
    if (sharer) void this.fullScreenMode.enter(sharer);
  }

  openMobileFullScreen(event?: Event) {
    // Opening twice would save `hidden` as the earlier overflow, and closing would then leave the
    // page locked.
    if (!this.mobileMode || this.mobileFullScreen) return;
    event?.stopPropagation();
    this.#bodyOverflowBefore = document.body.style.overflow;
    document.body.style.overflow = "hidden";
    this.mobileFullScreen = true;
    this.pinch.reset();
  }

  closeMobileFullScreen(event?: Event) {
    // A click that went on to the host would run `openMobileFullScreen` and open the view again.
    event?.stopPropagation();
    if (!this.mobileFullScreen) return;
    this.mobileFullScreen = false;
    document.body.style.overflow = this.#bodyOverflowBefore;
    this.pinch.reset();
    this.mobileFullScreenClosed.emit();
  }

  toggleMobileObjectFit(event: Event) {
    event.stopPropagation();
    this.mobileObjectFit = this.mobileObjectFit === "contain" ? "cover" : "contain";
    this.pinch.reset();
  }

  onMobileViewportResize() {
    // The offsets were cut to the edges of a box that now has another size.
    if (this.mobileFullScreen) this.pinch.reset();
  }

  mobilePointerDown(event: PointerEvent) {
    if (!this.mobileFullScreen || (event.target as Element).closest("button")) return;
    event.preventDefault();
    // With capture, moves keep coming after the finger leaves the picture.
    (event.target as Element).setPointerCapture(event.pointerId);
    this.pinch.down(event.pointerId, { x: event.clientX, y: event.clientY });
  }

  mobilePointerMove(event: PointerEvent) {
    if (!this.mobileFullScreen) return;
    event.preventDefault();
    this.pinch.move(event.pointerId, { x: event.clientX, y: event.clientY }, this.videoBoundaryPlayer.nativeElement);
  }

  mobilePointerUp(event: PointerEvent) {
    if (!this.mobileFullScreen) return;
    this.pinch.up(event.pointerId);
    // The scale is passed on when a finger lifts, not at each move.
    this.#widths.magnify(this.player.nativeElement, this.pinch.scale);
  }

  /** Fits stages again that can be moved and zoomed, into what this one leaves them. */
  #refitStages() {
    // Runs a second later, even after this component is destroyed, which `ngOnDestroy` counts on,
    // so it may use the room client but not the view. Whether the group view is on is read then
    // and not now.
    setTimeout(() => {
      if (!this.roomClient.myGroupViewEnable) this.roomClient.GS_resetViewClickObserver.next();
    }, 1000);
  }
}
