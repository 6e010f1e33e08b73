import { DestroyRef, Directive, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { Layers } from "../client/layers.ts";
import { type PanelName, SidePanel } from "../client/side-panel.ts";
import { View } from "../client/view.ts";
import { clamp } from "../../core/clamp.ts";
import { followPointer } from "../../core/follow-pointer.ts";
import { arrows, fields } from "../../core/keys.ts";

export interface Place {
  x: number;
  y: number;
}

/** Everything that floats over a room, and where it begins: 0 is the left or upper edge, 1 the opposite one. */
const places = {
  transcript: { x: 1, y: 1 },
  captions: { x: 0.5, y: 1 },
  question: { x: 0.5, y: 0 },
  notes: { x: 1, y: 1 },
  stream: { x: 0, y: 0.94 }, // above people's names
  streamPreview: { x: 1, y: 1 },
  /** In the corner on phones, where people fill the middle. */
  get pollBubble() {
    return innerWidth < 820 ? { x: 1, y: 1 } : { x: 0.65, y: 0.8 };
  },
  poll: { x: 0.5, y: 0.5 },
  /** The presenter's camera, over their slides in full screen. */
  camera: { x: 1, y: 0 },
};
export type FloatingName = keyof typeof places;

/** Windows that become the side panel when they are moved to the right edge. */
const docks: Partial<Record<FloatingName, PanelName>> = { poll: "poll" };
/** Pixels that a side panel must be pulled from its edge to float again. */
const dockHold = 8;

/** Windows of which a phone has room for only one. */
const sheets: FloatingName[] = ["question", "notes", "streamPreview", "poll"];

const margin = 12;
const step = 10;
const largeStep = 40;
/** Pixels below which a drag counts as a press. */
const shortestDrag = 4;
const controls = "button:not([grip]), a, input, textarea, select, [contenteditable]";

/**
 * A floating window in the room page's `<main>`, such as `<section floating="poll">`. It is moved by its `<header>` or,
 * without one, as a whole; and by arrow keys while it has the focus, or a button in it with the attribute `grip`. It
 * always stays in the room, and covers neither controls nor the panels at its sides. Another side panel takes its place
 * there. The window that was last opened or touched is on top.
 */
@Directive({
  selector: "[floating]",
  host: {
    tabindex: "0",
    "[class.docked]": "isDocked",
    "[class.behind]": "isBehind",
    "[class.underPanel]": "isUnderPanel",
    "[style.--x]": "place.x",
    "[style.--y]": "place.y",
    "[style.--before.px]": "before",
    "[style.--beside.px]": "beside",
    "[style.--layer]": "layer",
    "(focusin)": "rise()",
    "(pointerdown)": "rise(); hold($event)",
    "(keydown)": "nudge($event)",
  },
})
export class Floating {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #view = inject(View);
  readonly #panel = inject(SidePanel);
  readonly #layers = inject(Layers);
  name: FloatingName = "captions";
  #grip = { x: 0, y: 0 };
  /** Where it was pressed; null once it has moved. */
  #pressed: Place | null = null;
  #isKeptElsewhere = false;
  /** Whether it comes to the front with a press that isn't over yet. That press's button still finds it hidden. */
  #comesUp = false;
  place: Place = places.captions;
  @Output() readonly moved = new EventEmitter<Place>();

  constructor() {
    const replaced = this.#panel.replaced.subscribe((panel) => {
      if (panel === docks[this.name]) this.#putTo(places[this.name]);
    });
    inject(DestroyRef).onDestroy(() => {
      replaced.unsubscribe();
      queueMicrotask(() => this.#layers.remove(this));
      const panel = docks[this.name];
      if (panel) this.#panel.close(panel);
    });
  }

  @Input({ required: true }) set floating(name: FloatingName) {
    this.name = name;
    queueMicrotask(() => this.#open()); // the others have been drawn already
    const kept = sessionStorage.getItem(this.#key);
    this.place = kept ? (JSON.parse(kept) as Place) : places[name];
    const panel = docks[name];
    const isFree = panel && this.#panel.isFree && this.#panel.hasRoomFor(panel);
    if (isFree && this.place.x === 1) queueMicrotask(() => this.#panel.show(panel));
  }

  /** The place, for owners that keep it themselves by `moved`; null for where it begins. */
  @Input() set putAt(place: Place | null) {
    this.#isKeptElsewhere = true;
    this.place = place ?? places[this.name];
  }

  get isDocked() {
    return this.#panel.shown !== null && this.#panel.shown === docks[this.name] && !this.#panel.covers;
  }

  get mayDock() {
    const panel = docks[this.name];
    return panel !== undefined && (this.isDocked || this.#panel.hasRoomFor(panel));
  }

  /** Makes it the side panel, or lets it float again. */
  toggleDock() {
    const panel = docks[this.name];
    if (!panel) return;
    const isDocked = this.isDocked;
    if (isDocked) this.#panel.close(panel);
    else this.#panel.show(panel);
    this.#putTo(isDocked ? places[this.name] : { x: 1, y: this.place.y });
  }

  /** The width that a panel on the left takes from its room. In full screen there is none. */
  get before() {
    return this.isDocked || this.#view.ME_fullScreenPeer ? 0 : this.#panel.opposite;
  }

  /** The same on the right, where the side panel is. */
  get beside() {
    return this.isDocked || this.name === "camera" || this.#view.ME_fullScreenPeer ? 0 : this.#panel.taken;
  }

  /** Its order. Below 0, as a person in full screen covers everything but captions. */
  get layer() {
    return this.name === "captions" && this.#view.ME_fullScreenPeer ? 1 : -1 - this.#layers.above(this).length;
  }

  /** Whether another window has its place on a phone. */
  get isBehind(): boolean {
    const isSheet = (one: object) => one instanceof Floating && sheets.includes(one.name);
    return isSheet(this) && this.#layers.above(this).some(isSheet);
  }

  get isHidden() {
    return (this.isBehind || this.#comesUp) && innerWidth < 820;
  }

  get isUnderPanel() {
    return this.#layers.above(this).includes(this.#panel);
  }

  /** Opens it on top, or captions below the rest. While somebody writes in another window, it waits. */
  #open() {
    const written = document.activeElement?.matches(fields)
      ? document.activeElement.closest<HTMLElement>("[floating]")
      : null;
    if (this.name === "captions" || written) this.#layers.sink(this);
    else this.#layers.raise(this);
    if (this.name !== "captions" && written) this.#comeUpAfter(written);
  }

  /** Brings it up once nobody writes in the other window any more. That one's own buttons still belong to it. */
  #comeUpAfter(written: HTMLElement) {
    const look = ({ relatedTarget }: FocusEvent) => {
      if (written.contains(relatedTarget as Node | null)) return;
      written.removeEventListener("focusout", look);
      this.#comeUp();
    };
    written.addEventListener("focusout", look);
  }

  #comeUp() {
    this.#comesUp = this.isBehind;
    this.rise();
    for (const end of ["click", "keydown"]) addEventListener(end, () => (this.#comesUp = false), { once: true });
  }

  rise() {
    if (this.#element.isConnected) this.#layers.raise(this);
  }

  hold(event: PointerEvent) {
    const target = event.target as Element;
    const grip = this.#element.querySelector(":scope > header") ?? this.#element;
    if (event.button !== 0 || !grip.contains(target) || target.closest(controls)) return;
    const { left, top } = this.#element.getBoundingClientRect();
    this.#grip = { x: event.clientX - left, y: event.clientY - top };
    this.#pressed = { x: event.clientX, y: event.clientY };
    this.#element.setPointerCapture(event.pointerId);
    followPointer(event, (_by, pointer) => this.#drag(pointer));
  }

  #drag({ clientX, clientY }: PointerEvent) {
    const from = this.#pressed;
    if (from && Math.hypot(clientX - from.x, clientY - from.y) < shortestDrag) return;
    this.#pressed = null;
    const { left, top, across, down } = this.#room;
    this.#moveTo((clientX - this.#grip.x - left) / across, (clientY - this.#grip.y - top) / down);
  }

  nudge(event: KeyboardEvent) {
    const way = arrows[event.key];
    const target = event.target as Element;
    if (!way || (target !== this.#element && !target.hasAttribute("grip"))) return;
    event.preventDefault();
    const { across, down } = this.#room;
    const far = event.shiftKey ? largeStep : step;
    this.#moveTo(this.place.x + (way[0] * far) / across, this.place.y + (way[1] * far) / down);
  }

  #moveTo(x: number, y: number) {
    const panel = docks[this.name];
    const isAtEdge = x >= (this.isDocked ? 1 - dockHold / this.#room.across : 1);
    if (panel && isAtEdge && this.#panel.hasRoomFor(panel)) this.#panel.show(panel);
    else if (panel) this.#panel.close(panel);
    this.#putTo({ x: this.isDocked ? 1 : clamp(x, 0, 1), y: clamp(y, 0, 1) });
  }

  #putTo(place: Place) {
    this.place = place;
    this.moved.emit(place);
    if (!this.#isKeptElsewhere) sessionStorage.setItem(this.#key, JSON.stringify(this.place));
  }

  /** The area in which it can stand, and how far it can move there. */
  get #room() {
    const { left, top, width, height } = (this.#element.offsetParent ?? document.body).getBoundingClientRect();
    const { offsetWidth, offsetHeight } = this.#element;
    const taken = getComputedStyle(this.#element);
    const ceiling = parseFloat(taken.scrollMarginTop);
    const before = parseFloat(taken.scrollMarginLeft);
    return {
      left: left + margin + before,
      top: top + margin + ceiling,
      across: Math.max(1, width - offsetWidth - before - parseFloat(taken.scrollMarginRight) - 2 * margin),
      down: Math.max(1, height - offsetHeight - ceiling - parseFloat(taken.scrollMarginBottom) - 2 * margin),
    };
  }

  get #key() {
    return `floating ${this.name}`;
  }
}
