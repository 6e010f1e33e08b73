/*
 * Puts the board on the screen and turns pointer and keys into calls to the engine. Once the view
 * stands, the engine's surface and frame are attached to its SVG elements, and they are detached
 * when it goes. A press, its moves and its release pass through mouseDown, mouseMove and mouseUp,
 * with window positions turned into board units by #pointsOf. Moves, and the loop that keeps a
 * see-through board on its picture, run outside Angular's zone, so whatever they change for the
 * template must go back in through #zone.run.
 */
import { CdkDrag } from "@angular/cdk/drag-drop";
import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  NgZone,
  ViewChild,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { boardSize } from "../../../protocol/room/board.ts";
import type { Point } from "../../core/boxes.ts";
import { isTyping, letterOf } from "../../core/keys.ts";
import { isWholeScreenShared } from "../../room/page/shared-surface.ts";
import { RoomClient } from "../../room/room-client.ts";
import { liftOverFilm } from "../../room/tiles/fill-screen.ts";
import { Named } from "../../core/look/named.ts";
import { type PictureLock, pictureLockAt } from "../engine/picture-lock.ts";
import { WbService } from "../engine/wb-service.ts";
import { BoardBar } from "./board-bar.ts";
import { WbTextToolbarComponent } from "./text-toolbar.ts";
import { pictureIn, screenAround, videoBelow } from "./picture-below.ts";
import { ToolPalette } from "./tool-palette.ts";

/** The shared board as it stands in the room: tools at its side, its bar above. */
@Component({
  selector: "white-board",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BoardBar, CdkDrag, MatButton, MatIcon, Named, ToolPalette, WbTextToolbarComponent],
  templateUrl: "./white-board.html",
  styleUrl: "./white-board.css",
  host: {
    tabindex: "-1",
    "[class.small]": "msService._smallView",
    "[class.transparent]": "msService._transparentWb",
    "[class.draws]": "msService.mayDrawOnBoard",
    "(document:keydown)": "onDocumentKeyDown($event)",
    "(dblclick)": "msService._smallView && gotoFullView()",
  },
})
export class WhiteBoard implements AfterViewInit {
  readonly msService = inject(RoomClient);
  readonly wbService = inject(WbService);
  readonly #zone = inject(NgZone);
  readonly #destroyed = inject(DestroyRef);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The locked picture under the pencil, or null. Set inside the zone, as the template depends on
   * it.
   */
  pictureLock: PictureLock | null = null;
  /** Where the board was last, for a hand that draws on while a lost connection hides it. */
  #lastPlace = new DOMRect();
  /**
   * These elements exist from ngAfterViewInit on, so nothing may use them earlier.
   */
  @ViewChild("surface") surface!: ElementRef<HTMLElement>;
  @ViewChild("all") all!: ElementRef<SVGElement>;
  @ViewChild("inHand") inHand!: ElementRef<SVGElement>;
  @ViewChild("frame") frame!: ElementRef<SVGElement>;

  ngAfterViewInit() {
    const { surface, frame } = this.wbService;
    const element = this.surface.nativeElement;
    const paper = element.parentElement as HTMLElement;
    surface.attach(this.all.nativeElement, this.inHand.nativeElement);
    frame.attach(this.frame.nativeElement);
    const fit = new ResizeObserver(() => {
      // How many CSS pixels one board unit takes: on paper half as wide as the board, --k is 0.5.
      paper.style.setProperty("--k", String(paper.clientWidth / boardSize.width));
    });
    fit.observe(paper);
    // Drawing needs no redraw of the page, which would come too seldom.
    this.#zone.runOutsideAngular(() => {
      element.addEventListener("pointermove", (event) => this.mouseMove(event));
    });
    const end = new AbortController();
    // Read once, as the view is made. The loop then runs until `end` is aborted.
    if (this.msService._transparentWb) this.#zone.runOutsideAngular(() => this.#followPicture(paper, end.signal));
    this.#destroyed.onDestroy(() => {
      // Ends the loop over the picture. Without it, the loop would go on asking for frames after
      // the board is gone.
      end.abort();
      fit.disconnect();
      surface.detach();
      this.wbService.toolPanel = null;
      frame.attach(null);
    });
  }

  /**
   * Keeps a see-through board over the picture below, so that a mark stays on its word on every screen. Whoever shares
   * the whole screen has no picture, so there a mark stands in this window where the others see it in theirs.
   */
  #followPicture(paper: HTMLElement, end: AbortSignal) {
    // The frame that was asked for before the abort still comes, and ends here.
    if (end.aborted) return;
    // Asked for before the work below, so an error in one frame doesn't end the loop.
    requestAnimationFrame(() => this.#followPicture(paper, end));
    const video = videoBelow();
    this.#element.inert = !!video?.closest(".fillsScreen"); // the film's own buttons are below
    liftOverFilm(this.#element, this.#element.inert);
    // `left` and `top` count from this element, while the picture is measured in the window, so
    // its corner is subtracted below.
    const place = (paper.offsetParent ?? document.body).getBoundingClientRect();
    const around = isWholeScreenShared(this.msService) ? screenAround() : place;
    const { x, y, width, height } = video ? pictureIn(video) : around;
    // The larger scale makes the board cover the whole picture and stand out evenly on two sides.
    // Say the board were 1000 by 500 and the picture 800 by 600: the scale is max(0.8, 1.2) = 1.2,
    // the board becomes 1200 by 600, and it starts (800 - 1200) / 2 = -200 from the picture's left
    // edge.
    const scale = Math.max(width / boardSize.width, height / boardSize.height);
    const [wide, high] = [boardSize.width * scale, boardSize.height * scale];
    Object.assign(paper.style, {
      left: `${String(x - place.x + (width - wide) / 2)}px`,
      top: `${String(y - place.y + (height - high) / 2)}px`,
      width: `${String(wide)}px`,
    });
  }

  /** Whether a press draws. On the small board it makes the board large. */
  get mayDraw() {
    return this.msService.mayDrawOnBoard && !this.msService._smallView;
  }

  mouseDown(event: PointerEvent) {
    // Further fingers and other mouse buttons don't draw.
    if (!this.mayDraw || !event.isPrimary || event.button !== 0) return;
    if (isTyping(event)) return; // the pointer selects text
    // Moves and the release now come to the surface even when the pointer leaves it, so a stroke
    // doesn't stay open.
    this.surface.nativeElement.setPointerCapture(event.pointerId);
    const [at] = this.#pointsOf([event]);
    if (at) this.wbService.setMouseClickedVales(event, at);
  }

  mouseMove(event: PointerEvent) {
    if (!event.isPrimary) return;
    if (!this.wbService.isPressed) {
      this.#passPicture(event);
      return;
    }
    // Browsers merge the moves between two frames into one event. The merged ones are taken out
    // again for a smooth line; where there are none, the event itself serves.
    const all = event.getCoalescedEvents();
    this.wbService.setMouseMove(event, this.#pointsOf(all.length ? all : [event]));
  }

  mouseUp(event: PointerEvent) {
    // A second finger that lifts doesn't end the stroke. The engine is told whether the browser
    // broke it off instead of the person letting go.
    if (event.isPrimary) this.wbService.setMouseUp(event.type === "pointercancel");
  }

  /** Whether the bar is shown. In full screen people who only watch have the picture alone. */
  get hasBar() {
    const { _smallView, mayDrawOnBoard, ME_fullScreenPeer } = this.msService;
    return !_smallView && (mayDrawOnBoard || ME_fullScreenPeer === null);
  }

  get hasPencil() {
    return this.mayDraw && this.wbService._objClicked === "pencil";
  }

  #passPicture(event: PointerEvent) {
    const [at] = this.hasPencil ? this.#pointsOf([event]) : [];
    const lock = at ? pictureLockAt(this.wbService.objects.values(), at) : null;
    // Enters the zone when another picture, or none, is under the pencil, and not at each move,
    // since every entry makes Angular check the page.
    if (lock?.id !== this.pictureLock?.id) this.#zone.run(() => (this.pictureLock = lock));
  }

  unlock({ id }: PictureLock) {
    this.wbService.panelOptionsClicked("image");
    this.wbService.select(id);
  }

  /**
   * Turns window positions into board units: on a surface that starts at 100 and is 800 wide, a
   * pointer at 300 lies at a quarter of the board's width. Results aren't clamped, so a captured
   * pointer outside the surface gives values below 0 or beyond the board.
   */
  #pointsOf(events: readonly PointerEvent[]): Point[] {
    const place = this.surface.nativeElement.getBoundingClientRect();
    // A hidden surface measures 0 wide, which would make the division below useless, so the last
    // real place stays in force.
    if (place.width) this.#lastPlace = place;
    const { left, top, width, height } = this.#lastPlace;
    return events.map(({ clientX, clientY }) => ({
      x: ((clientX - left) / width) * boardSize.width,
      y: ((clientY - top) / height) * boardSize.height,
    }));
  }

  onDocumentKeyDown(event: KeyboardEvent) {
    if (!this.mayDraw || isTyping(event)) return;
    const key = letterOf(event);
    // Ctrl, or Cmd on a Mac.
    const isCommand = event.ctrlKey || event.metaKey;
    if (isCommand && key === "z") void this.msService.requestUndoRedo(event.shiftKey ? "redo" : "undo");
    else if (isCommand && key === "y") void this.msService.requestUndoRedo("redo");
    else if (isCommand && key === "a") this.wbService.selectAllObjects();
    else if (key === "delete" || (key === "backspace" && this.#element.contains(event.target as Node)))
      this.wbService.removeSelectedOBJ();
    else if (key === "escape" && this.wbService.toolPanel) this.wbService.toolPanel = null;
    else if (key === "escape") this.wbService.panelOptionsClicked("selection");
    else return;
    // Reached by the keys handled above, so that Ctrl+A, for one, doesn't also select the page.
    // Other keys have returned and keep their normal effect.
    event.preventDefault();
  }

  gotoFullView() {
    this.msService._smallView = false;
  }
}
