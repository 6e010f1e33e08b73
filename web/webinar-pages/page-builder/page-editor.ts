import { inject, Injectable } from "@angular/core";
import {
  eventTextBlockIds,
  type RegistrationBlock,
  type RegistrationPageConfig,
} from "../../../protocol/webinar/registration-page.ts";
import type { PanelValues } from "../../core/look/field-panel.ts";
import { withHeights } from "../page-blocks/block-heights.ts";
import { defaultPage, inStep, writesOwnDay } from "../page-blocks/event-blocks.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";
import { aligned, type Alignment, distributed, freePlace, moveInStack, onCanvas } from "./arrange.ts";
import { type AddedType, newBlock } from "./new-block.ts";

/** The registration page while it is edited. Each change makes a new value, for the wizard and for undo. */
@Injectable()
export class PageEditor {
  readonly parent = inject(WebinarWizard);
  /** The block with the frame, and all that are selected with it. */
  selectedBlockId: string | null = null;
  selectedElements: ReadonlySet<string> = new Set();
  activeRightTab: "design" | "properties" = "design";
  previewMode = false;

  constructor() {
    const { registrationData, shownEvent } = this.parent;
    this.history.endStep();
    this.parent.follow(() => {
      this.parent.registrationData = registrationData?.blocks.length
        ? inStep(registrationData, shownEvent)
        : defaultPage(shownEvent);
    });
  }

  get history() {
    return this.parent.steps.page;
  }
  get page() {
    return this.parent.registrationData ?? defaultPage(this.parent.shownEvent);
  }
  get contentBlocks() {
    return this.page.blocks;
  }
  get selectedBlock() {
    return this.contentBlocks.find(({ id }) => id === this.selectedBlockId) ?? null;
  }

  /** Changes the page. Changes with the same name are undone together. */
  change(fields: Partial<RegistrationPageConfig>, name: string | null = null) {
    this.history.record(this.page, name);
    this.parent.registrationData = { ...this.page, ...fields };
  }

  changeBlock(id: string, change: (block: RegistrationBlock) => RegistrationBlock, name: string | null = null) {
    this.change({ blocks: this.#blocksWith(id, change) }, name);
  }

  changeData(id: string, fields: PanelValues, name: string | null = null) {
    if (writesOwnDay(fields)) this.parent.told.blocks[id] = this.parent.webinar.startTime;
    this.changeBlock(id, (block) => ({ ...block, data: { ...block.data, ...fields } }) as RegistrationBlock, name);
  }

  /** Fits a height after a change, without a step of its own for undo. Others make room unless the block `isAlone`. */
  fitHeight(id: string, height: number, isAlone = false) {
    const { page } = this;
    const blocks = isAlone
      ? this.#blocksWith(id, (block) => ({ ...block, position: { ...block.position, height } }))
      : withHeights(page.blocks, new Map([[id, height]]));
    this.parent.follow(() => (this.parent.registrationData = { ...page, blocks }));
  }

  undo() {
    this.#show(this.history.undo(this.page));
  }
  redo() {
    this.#show(this.history.redo(this.page));
  }

  /** Takes the page of a template and fills in this webinar. */
  replace(page: RegistrationPageConfig) {
    this.change(inStep(page, this.parent.shownEvent));
    this.clearSelection();
    this.activeRightTab = "design";
  }

  selectBlock(id: string, isAdded = false) {
    if (this.previewMode) return;
    this.history.endStep();
    const selected = new Set(isAdded ? this.selectedElements : []);
    if (isAdded && selected.delete(id)) {
      if (this.selectedBlockId === id) this.selectedBlockId = [...selected][0] ?? null;
    } else {
      selected.add(id);
      this.selectedBlockId = id;
    }
    this.selectedElements = selected;
    this.activeRightTab = "properties";
  }

  clearSelection() {
    this.history.endStep();
    this.selectedBlockId = null;
    this.selectedElements = new Set();
  }

  /** Adds a block with its middle at a point of the canvas, or where there is room. */
  addBlock(type: AddedType, at?: { x: number; y: number }) {
    const block = newBlock(type, this.contentBlocks);
    const { width, height } = block.position;
    const place = at
      ? onCanvas(block.position, at.x - width / 2, at.y - height / 2)
      : freePlace(block.position, this.contentBlocks);
    this.change({ blocks: [...this.contentBlocks, { ...block, position: { ...place, width, height } }] });
    this.selectBlock(block.id);
    return block.id;
  }

  canDeleteBlock = ({ type }: RegistrationBlock) => type !== "form";

  deleteBlock(block: RegistrationBlock) {
    if (!this.canDeleteBlock(block)) return;
    const { hiddenSyncedFields: hidden } = this.page;
    const isDescription = block.id === eventTextBlockIds.description;
    this.change({
      blocks: this.contentBlocks.filter(({ id }) => id !== block.id),
      // Or it would come back with the next save.
      hiddenSyncedFields: isDescription ? [...new Set([...hidden, "eventDescription"])] : hidden,
    });
    this.#forget(block.id);
  }

  toggleLock({ id, locked }: RegistrationBlock) {
    this.changeBlock(id, (block) => ({ ...block, locked: !locked }));
    if (!locked && id === this.selectedBlockId) this.clearSelection();
  }

  bringToFront({ id }: RegistrationBlock) {
    this.change({ blocks: moveInStack(this.contentBlocks, id, "front") });
  }
  sendToBack({ id }: RegistrationBlock) {
    this.change({ blocks: moveInStack(this.contentBlocks, id, "back") });
  }

  align(alignment: Alignment) {
    if (this.selectedElements.size > 1)
      this.change({ blocks: aligned(this.contentBlocks, this.selectedElements, alignment) });
  }
  distribute(axis: "x" | "y") {
    if (this.selectedElements.size > 2)
      this.change({ blocks: distributed(this.contentBlocks, this.selectedElements, axis) });
  }

  /** Moves a block in the list, whose order is that of the page on phones. */
  dropBlock(from: number, to: number) {
    if (from === to) return;
    const blocks = [...this.contentBlocks];
    blocks.splice(to, 0, ...blocks.splice(from, 1));
    this.change({ blocks });
  }

  /** Moves the selected blocks by keys. A held key is one step for undo. */
  nudge(x: number, y: number) {
    this.change(
      {
        blocks: this.contentBlocks.map((block) => {
          const { position } = block;
          if (block.locked || !this.selectedElements.has(block.id)) return block;
          return { ...block, position: { ...position, ...onCanvas(position, position.x + x, position.y + y) } };
        }),
      },
      `nudge ${[...this.selectedElements].join(" ")}`,
    );
  }

  togglePreviewMode() {
    this.previewMode = !this.previewMode;
    if (this.previewMode) this.clearSelection();
  }

  #blocksWith(id: string, change: (block: RegistrationBlock) => RegistrationBlock) {
    return this.contentBlocks.map((block) => (block.id === id ? change(block) : block));
  }

  /** Shows an earlier page with the webinar's current texts, which another tab may have changed. */
  #show(before: RegistrationPageConfig) {
    const page = (this.parent.registrationData = inStep(before, this.parent.shownEvent));
    const isThere = (id: string) => page.blocks.some((block) => block.id === id);
    this.selectedElements = new Set([...this.selectedElements].filter(isThere));
    if (this.selectedBlockId && !isThere(this.selectedBlockId)) this.#forget(this.selectedBlockId);
  }

  #forget(id: string) {
    this.selectedElements = new Set([...this.selectedElements].filter((other) => other !== id));
    if (this.selectedBlockId !== id) return;
    this.selectedBlockId = null;
    this.activeRightTab = "design";
  }
}
