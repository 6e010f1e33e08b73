import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { Layers } from "./layers.ts";

/** All side panels with their widths, which their styles give them too. Each is an element of the room page. */
const widths = {
  people: 352,
  chat: 352,
  board: 352,
  questions: 384,
  highlights: 384,
  scorecard: 496,
  poll: 598,
  stream: 310,
  transcript: 464,
};
export type PanelName = keyof typeof widths;

const ownPanel = 384;
const gap = 12;
const narrowestStage = 440;

/** The room's only side panel, which shows what was last opened. */
@Service()
export class SidePanel {
  readonly #layers = inject(Layers);
  readonly name = "panel";
  shown: PanelName | null = null;
  /** Whether somebody works in the stage's own panel there. Others only replace it when they are asked for. */
  isInUse = false;
  /** The width of the room, with the panel. */
  roomWidth = Infinity;
  /** The width of whatever is on the stage's other side. */
  opposite = 0;
  /** Emits a panel that another one has replaced. */
  readonly replaced = new Subject<PanelName>();

  show(name: PanelName) {
    const before = this.shown;
    this.shown = name;
    this.#layers.raise(this);
    if (before && before !== name) this.replaced.next(before);
  }

  /** Closes the panel for something else that needs its place. */
  makeWay() {
    const before = this.shown;
    this.shown = null;
    if (before) this.replaced.next(before);
  }

  close(name: PanelName) {
    if (this.shown === name) this.shown = null;
  }

  /** Whether something may open there by itself. */
  get isFree() {
    return this.shown === null && !this.isInUse;
  }

  hasRoomFor(name: PanelName) {
    return this.roomWidth - this.opposite - widths[name] - gap >= narrowestStage;
  }

  /** Whether a panel covers the window, as there is no room beside the stage. */
  get covers() {
    return !this.hasRoomFor(this.shown ?? "people");
  }

  /** The width that the panel takes from the stage. */
  get taken() {
    return this.shown && !this.covers ? widths[this.shown] + gap : 0;
  }

  /** The same, including a panel of the stage's own. */
  get beside() {
    return this.taken || (this.isInUse && !this.covers ? ownPanel + gap : 0);
  }
}
