import { inject, Injectable } from "@angular/core";
import type { PanelChange, PanelField } from "../../../core/look/field-panel.ts";
import { pictureOfFile } from "../../picture-file.ts";
import type { OverlayCard } from "../cards/overlay-card.ts";
import { createOverlayCardElement } from "../cards/overlay-cards.ts";
import { type ElementChange, stacked, type StackingMove, StreamDesignDraft } from "../design-draft.ts";
import { StreamDesignStore } from "../design-store.ts";
import { fittingBox, isCut } from "../fitting-box.ts";
import {
  createBadgeElement,
  createHtmlCardElement,
  createImageElement,
  createTextElement,
  designFrame,
  type ElementOf,
  reachOf,
  type StreamElement,
  type StreamElementType,
} from "../stream-element.ts";

const longestName = 40;

export type Edge = "left" | "center" | "right" | "top" | "middle" | "bottom";

const kinds: Record<StreamElementType, { label: string; icon: string }> = {
  text: { label: "Text", icon: "title" },
  image: { label: "Image", icon: "image" },
  badge: { label: "Badge", icon: "verified" },
  html: { label: "HTML", icon: "code" },
};

/** A draft of the stream design, and everything that can be done to it. */
@Injectable()
export class StreamStudio {
  readonly store = inject(StreamDesignStore);
  readonly #cut = new WeakMap<StreamElement, boolean>();
  design = new StreamDesignDraft();
  /** Whether the user's own draft has loaded, and the stage was shown once. */
  ready = false;
  /** Whether the stage shows as the audience will see it, without anything to edit. */
  previewMode = false;
  selectedId: string | null = null;
  error = "";
  /** The panel that shows in a narrow window. */
  mobilePanel: "elements" | "properties" = "elements";
  /** Ends what the pointer is doing on the stage. */
  endGesture: (isKept: boolean) => void = () => {};
  /** Plays the animation of an element on the stage from its beginning. */
  replay: (id: string) => void = () => {};

  /** Whether the draft differs from the design on air. */
  get hasChanges() {
    return this.ready && this.design.elements !== this.store.elements;
  }
  get canEdit() {
    return this.ready && !this.previewMode;
  }
  get selected() {
    return this.design.get(this.selectedId);
  }
  /** Elements from front to back. */
  get layers() {
    return stacked(this.design.elements).reverse();
  }

  typeLabel = (type: StreamElementType) => kinds[type].label;
  typeIcon = (type: StreamElementType) => kinds[type].icon;
  /** Whether an element is too small for its text. */
  isCut(element: StreamElement) {
    const known = this.#cut.get(element);
    if (known !== undefined) return known;
    const isElementCut = isCut(element);
    if (document.fonts.status === "loaded") this.#cut.set(element, isElementCut);
    return isElementCut;
  }
  isAtFront = ({ z }: StreamElement) => this.design.elements.every((other) => other.z <= z);
  isAtBack = ({ z }: StreamElement) => this.design.elements.every((other) => other.z >= z);

  addText() {
    this.#add(createTextElement());
  }
  addBadge() {
    this.#add(createBadgeElement());
  }

  addHtml() {
    this.#add(createHtmlCardElement());
  }
  addAnimatedOverlay(card: OverlayCard) {
    this.#add(createOverlayCardElement(card));
  }

  select(id: string | null) {
    this.design.history.endStep();
    this.selectedId = id;
    if (id) this.mobilePanel = "properties";
  }

  /** Changes the selected element. Changes with the same name are undone together. Its box grows with its text. */
  update(change: ElementChange, name: string | null = null) {
    const { selected } = this;
    if (!selected) return;
    const written = { ...selected, data: { ...selected.data, ...change.data } } as StreamElement;
    const box = change.data && !selected.locked && isCut(written) ? fittingBox(written) : {};
    this.design.update(selected.id, { ...change, ...box }, name && `${name} of ${selected.id}`);
  }

  /** Changes a field of a panel. Typed letters and tried colours are one step until the field is left. */
  changeData(fields: readonly PanelField[], { key, value }: PanelChange, data: object = { [key]: value }) {
    const kind = fields.find((field) => field.key === key)?.kind;
    const isRun = kind === "text" || kind === "area" || kind === "colour" || kind === "slider";
    this.update({ data }, isRun ? key : null);
  }

  rename(text: string) {
    const name = text.trim().slice(0, longestName);
    if (name && name !== this.selected?.name) this.update({ name });
  }

  duplicate() {
    const copy = this.selectedId && this.design.duplicate(this.selectedId);
    if (copy) this.select(copy.id);
  }

  remove() {
    if (this.selectedId) this.design.remove(this.selectedId);
    this.select(null);
  }

  toggleVisible({ id, visible }: StreamElement) {
    this.design.update(id, { visible: !visible });
  }
  toggleLock({ id, locked }: StreamElement) {
    this.design.update(id, { locked: !locked });
  }

  reorder(move: StackingMove) {
    if (this.selectedId) this.design.reorder(this.selectedId, move);
  }

  undo() {
    this.#step("undo");
  }
  redo() {
    this.#step("redo");
  }
  get history() {
    return this.design.history;
  }

  togglePreview() {
    this.endGesture(true);
    this.previewMode = !this.previewMode;
  }

  /** Moves the visible part of the selected element, even if it is turned, to an edge or the middle of the frame. */
  alignSelection(edge: Edge) {
    const element = this.selected;
    if (!element || element.locked) return;
    const reach = reachOf(element);
    const middles: Record<Edge, { x?: number; y?: number }> = {
      left: { x: reach.width },
      center: { x: 0.5 },
      right: { x: 1 - reach.width },
      top: { y: reach.height },
      middle: { y: 0.5 },
      bottom: { y: 1 - reach.height },
    };
    const { x = element.x + element.w / 2, y = element.y + element.h / 2 } = middles[edge];
    this.update({ x: x - element.w / 2, y: y - element.h / 2 });
  }

  /** Puts a picture into a new element, or in place of another one's picture. */
  async placeImage(file: File, replaced: ElementOf<"image"> | null) {
    this.error = "";
    try {
      const { src, shape } = await pictureOfFile(file, designFrame.width);
      if (replaced) {
        this.design.update(replaced.id, { data: { src } });
        return;
      }
      const element = createImageElement(src, shape);
      const name = file.name.replace(/\.[^.]*$/, "").slice(0, longestName);
      this.#add({ ...element, name: name || element.name });
    } catch (error) {
      console.warn("Stream Studio: no picture", error);
      this.error = (error as Error).message;
    }
  }

  #add(element: StreamElement) {
    this.select(this.design.add(element).id);
  }

  #step(direction: "undo" | "redo") {
    this.endGesture(false);
    this.design[direction]();
    if (!this.selected) this.selectedId = null;
  }
}
