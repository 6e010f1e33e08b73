/*
 * Turns the selected block into editable values and writes each edit back through PageEditor,
 * which makes a new page value for it. The panel keeps no copy of the values, so an undo or a drag
 * shows up as soon as the block is read again. Edits of a field, place or table cell carry a name
 * made of what changed and the block's id, so typing in one field is undone as a whole. These
 * edits then emit `grew`, while a picked picture sets its height directly.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  HostListener,
  inject,
  Output,
  viewChild,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { bannerBlockId, canvas, type RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import { type Box, normalAngle } from "../../core/boxes.ts";
import { FieldPanel, type PanelChange, type PanelField, type PanelValues } from "../../core/look/field-panel.ts";
import { Named } from "../../core/look/named.ts";
import { tableCells } from "../page-blocks/block-texts.ts";
import { onCanvas } from "./arrange.ts";
import { blockFields } from "./block-fields.ts";
import { FormFields } from "./form-fields.ts";
import { MediaField, type PickedMedia } from "./media-field.ts";
import { kindOf, leastSizeOf } from "./new-block.ts";
import { PageEditor } from "./page-editor.ts";
import { SpeakersField } from "./speakers-field.ts";
import { typeIntoText } from "./type-into-text.ts";

/** What can be changed about the selected block. */
@Component({
  selector: "properties-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FieldPanel,
    FormFields,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSlider,
    MatSliderThumb,
    MediaField,
    Named,
    SpeakersField,
  ],
  templateUrl: "./properties-panel.html",
  styleUrl: "./properties-panel.css",
})
export class PropertiesPanel {
  readonly editor = inject(PageEditor);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly media = viewChild(MediaField);
  /** Emits the id of a block that may need another height now. */
  @Output() readonly grew = new EventEmitter<string>();
  readonly tableCells = tableCells;
  /**
   * One-letter keys are uppercased and longer ones get a capital, so "x" becomes "X" and "width"
   * becomes "Width". Height alone has no upper limit; the other three end at the canvas width.
   */
  readonly placeFields: readonly PanelField[] = (["x", "y", "width", "height"] as const).map((key) => ({
    kind: "number",
    key,
    unit: "px",
    isHalf: true,
    label: key.length > 1 ? key.replace(/^./, (letter) => letter.toUpperCase()) : key.toUpperCase(),
    least: 0,
    most: key === "height" ? Infinity : canvas.width,
  }));

  /** Opens the choice of a file for an empty picture. */
  askForPicture({ type, data }: RegistrationBlock) {
    // Does nothing if the block already has a picture or if no media field is rendered at the
    // moment.
    if ((type === "image" || type === "logo") && !data.src) this.media()?.choose();
  }

  @HostListener("document:keydown", ["$event"]) onKeyDown(event: KeyboardEvent) {
    // The body is the active element only while no input or button has focus, so keys meant for
    // another field are left alone.
    if (document.activeElement === document.body && this.editor.selectedBlock?.type === "text")
      typeIntoText(event, this.#element);
  }

  titleOf = ({ type }: RegistrationBlock) => kindOf(type).name;
  fieldsOf = ({ type }: RegistrationBlock) => blockFields[type] ?? [];
  valuesOf = ({ data }: RegistrationBlock) => data as PanelValues;
  placeOf = ({ position }: RegistrationBlock) => {
    const { x, y, width, height } = position;
    // Rounded for the fields only. The stored position keeps its fractions, so a width of 120.4 is
    // shown as 120 and stays 120.4 when just `x` is edited.
    return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
  };

  changeField(block: RegistrationBlock, { key, value }: PanelChange) {
    // A text block can follow a text of the event. Typing something different ends that, and
    // typing the event's exact text again resumes it. For all other fields `synced` is undefined
    // and `syncWithEvent` isn't touched.
    const synced = block.type === "text" && key === "content" ? block.data.syncField : undefined;
    const isOwnText = synced && value !== this.editor.parent.shownEvent[synced];
    const fields = { [key]: value, ...(synced && { syncWithEvent: !isOwnText }) };
    this.editor.changeData(block.id, fields, `${key} of ${block.id}`);
    this.grew.emit(block.id);
  }

  /** Changes a block's place as the pointer would. */
  changePlace({ id }: RegistrationBlock, { key, value }: PanelChange) {
    const place = (block: RegistrationBlock) => {
      // Assigns into a copy, because the stored position also belongs to page values that undo may
      // bring back.
      const { x, y, width, height }: Box = Object.assign({ ...block.position }, { [key]: value });
      const least = leastSizeOf(block);
      // The size is settled first, since the place on the canvas depends on it. If the least width
      // is 40, a typed 10 becomes 40, and `onCanvas` then works with 40.
      const size = { width: Math.max(least.width, width), height: Math.max(least.height, height) };
      return { ...block, position: { ...size, ...onCanvas(size, x, y) } };
    };
    this.editor.changeBlock(id, place, `${key} of ${id}`);
    this.grew.emit(id);
  }

  setSelectedBlockRotation(value: number) {
    const id = this.editor.selectedBlockId ?? "";
    const rotation = normalAngle(value);
    // Replaces just the rotation and keeps the rest of the transform. Successive angles share one
    // name, so they are undone together.
    this.editor.changeBlock(
      id,
      (block) => ({ ...block, transform: { ...block.transform, rotation } }),
      `rotation of ${id}`,
    );
  }

  setTableCell(block: RegistrationBlock & { type: "table" }, row: number, column: number, text: string) {
    const cells = tableCells(block.data);
    const line = cells[row];
    if (line) line[column] = text;
    // Row and column are part of the name, so typing in one cell is one step for undo and the next
    // cell starts another.
    this.editor.changeData(block.id, { cells }, `cell ${String(row)} ${String(column)} of ${block.id}`);
    this.grew.emit(block.id);
  }

  /** Takes a new picture, and gives the block the height that the picture's shape needs. */
  async onImageUpload({ id }: RegistrationBlock, picked: PickedMedia) {
    const media = await picked;
    const block = this.editor.contentBlocks.find((one) => one.id === id); // as it is by now
    // The pick may end without a picture, and meanwhile the block may have been deleted, so both
    // are checked after the wait.
    if (!media || (block?.type !== "image" && block?.type !== "logo")) return;
    const { file, width, height } = media;
    const src = this.editor.parent.files.hold(file, block.data.src);
    const { position } = block;
    // Keeps the block's width and takes the height from the picture's shape: a 1600 by 900 picture
    // in a block 400 wide gives 400 * 900 / 1600 = 225.
    const fitting = Math.round((position.width * height) / width);
    const isBanner = block.id === bannerBlockId;
    this.editor.changeBlock(block.id, (now) => {
      // Only image blocks get a reference size and scale, reset here to fit the new picture. For a
      // logo this is false, and spreading false adds nothing.
      const picture = block.type === "image" && { refWidth: position.width, refHeight: fitting, imgScale: 1 };
      const data = { ...now.data, src, ...picture, ...(isBanner && { syncWithEventBanner: false }) };
      return { ...now, data } as RegistrationBlock;
    });
    // Must come after the change above, which records the page for undo. The other way round, undo
    // would bring back the old picture with the new height.
    this.editor.fitHeight(block.id, fitting);
  }

  async onVideoUpload(block: RegistrationBlock & { type: "video" }, picked: PickedMedia) {
    const { file } = (await picked) ?? {};
    if (!file) return;
    const videoUrl = this.editor.parent.files.hold(file, block.data.videoUrl);
    // Address, file name and source go in one change, so undo takes them back together. The fields
    // are merged into the block as it is by now, not as it was when the choice began.
    this.editor.changeData(block.id, { videoUrl, fileName: file.name, sourceType: "upload" });
  }

  removeMedia({ id, type }: RegistrationBlock) {
    // An emptied banner stops following the event's banner, just as one with its own picture does.
    const banner = id === bannerBlockId && { syncWithEventBanner: false };
    this.editor.changeData(id, type === "video" ? { videoUrl: "", fileName: "" } : { src: "", ...banner });
  }
}
