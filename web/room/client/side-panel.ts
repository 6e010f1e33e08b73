import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { Layers } from "./layers.ts";

/** All that stands beside the stage, and how wide. Another one is a line here and an element in the room page. */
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
const narrowestStage = 480;

/** The room's one side panel: the last one opened has it. */
@Service()
export class SidePanel {
  readonly #layers = inject(Layers);
  readonly name = "panel";
  shown: PanelName | null = null;
  /** The stage has a panel of its own there, in which somebody works: another one takes its place only when asked for. */
  isInUse = false;
  /** How wide the room is, the panel included. */
  roomWidth = Infinity;
  /** How wide what stands on the stage's other side is. */
  opposite = 0;
  /** Tells of a panel that had to make way for another. */
  readonly replaced = new Subject<PanelName>();

  show(name: PanelName) {
    const before = this.shown;
    this.shown = name;
    this.#layers.raise(this);
    if (before && before !== name) this.replaced.next(before);
  }

  /** For what needs the place without being a panel here. */
  makeWay() {
    const before = this.shown;
    this.shown = null;
    if (before) this.replaced.next(before);
  }

  close(name: PanelName) {
    if (this.shown === name) this.shown = null;
  }

  /** What comes by itself may open there. */
  get isFree() {
    return this.shown === null && !this.isInUse;
  }

  hasRoomFor(name: PanelName) {
    return this.roomWidth - this.opposite - widths[name] - gap >= narrowestStage;
  }

  /** There is no room beside the stage: a panel covers the window. */
  get covers() {
    return !this.hasRoomFor(this.shown ?? "people");
  }

  /** The width that the panel takes from the stage. */
  get taken() {
    return this.shown && !this.covers ? widths[this.shown] + gap : 0;
  }

  /** The same, also where the stage has a panel of its own. */
  get beside() {
    return this.taken || (this.isInUse && !this.covers ? ownPanel + gap : 0);
  }
}
