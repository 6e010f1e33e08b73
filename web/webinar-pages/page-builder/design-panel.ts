/*
 * Hands selection, reordering and a new background image to the injected PageEditor, which holds
 * the page, so the panel keeps no copy of the blocks. Its palette is built from the kinds in
 * new-block.ts. A kind dragged from there travels as drag data, which the canvas reads when it is
 * dropped.
 */
import { type CdkDragDrop, CdkDrag, CdkDropList } from "@angular/cdk/drag-drop";
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatIconButton } from "@angular/material/button";
import { MatExpansionModule } from "@angular/material/expansion";
import { MatIcon } from "@angular/material/icon";
import type { RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import { FieldPanel, type PanelField } from "../../core/look/field-panel.ts";
import { Named } from "../../core/look/named.ts";
import { OrderHandle } from "../../core/look/order-handle.ts";
import { alignments } from "./arrange.ts";
import { MediaField, type PickedMedia } from "./media-field.ts";
import { type AddedType, addedTypes, kindOf, kinds } from "./new-block.ts";
import { blockDragType } from "./page-canvas.ts";
import { PageEditor } from "./page-editor.ts";

/** What belongs to the page as a whole: its blocks in their order, new ones, the background. */
@Component({
  selector: "design-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CdkDrag,
    CdkDropList,
    FieldPanel,
    MatButtonToggleModule,
    MatExpansionModule,
    MatIcon,
    MatIconButton,
    MediaField,
    Named,
    OrderHandle,
  ],
  templateUrl: "./design-panel.html",
  styleUrl: "./design-panel.css",
})
export class DesignPanel {
  readonly editor = inject(PageEditor);
  readonly alignments = alignments;
  /**
   * Follows the order of addedTypes. The registration form has an entry in kinds but isn't in that
   * list, so it is not offered here.
   */
  readonly palette = addedTypes.map((type) => ({ type, ...kinds[type] }));
  readonly colourField: readonly PanelField[] = [
    { kind: "colour", key: "backgroundColor", label: "Color", hint: "Select a solid background color" },
  ];
  @Output() readonly added = new EventEmitter<AddedType>();
  /** Emits the id of a block that was pressed in the list. */
  @Output() readonly chosen = new EventEmitter<string>();

  getIconForType = ({ type }: RegistrationBlock) => kindOf(type).icon;

  /**
   * The canvas accepts a drag only if it carries blockDragType, and looks the value up in
   * addedTypes on the drop. "copy" has to match the dropEffect set there, or the browser would
   * refuse the drop.
   */
  onContentBlockDragStart(event: DragEvent, type: AddedType) {
    event.dataTransfer?.setData(blockDragType, type);
    if (event.dataTransfer) event.dataTransfer.effectAllowed = "copy";
  }

  select(event: MouseEvent, { id }: RegistrationBlock) {
    this.editor.selectBlock(id, event.ctrlKey || event.metaKey);
    this.chosen.emit(id);
  }

  dropBlock({ previousIndex, currentIndex }: CdkDragDrop<unknown>) {
    this.editor.dropBlock(previousIndex, currentIndex);
  }

  /**
   * A picture that can't be shown arrives as null and leaves the background alone. The page is
   * read after the wait, so hold gets the image that is in place once the file is ready, not the
   * one from when it was picked.
   */
  async onBgImageUpload(picked: PickedMedia) {
    const { file } = (await picked) ?? {};
    if (!file) return;
    const { backgroundImage } = this.editor.page;
    this.editor.change({ backgroundImage: this.editor.parent.files.hold(file, backgroundImage ?? "") });
  }
}
