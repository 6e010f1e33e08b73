import { Service } from "@angular/core";
import { Subject } from "rxjs";
import type { Point } from "../../core/boxes.ts";
import type { SmallPicture } from "../../core/smaller-picture.ts";
import { boardSize } from "../../../protocol/room/board.ts";
import {
  WbOpKind,
  type PersonsCursor,
  type WbData,
  type WbEntry,
  type WbObject,
} from "../../../protocol/room/whiteboard.ts";
import { BoardCopy, type BoardState } from "./board-copy.ts";
import { BoardPictures } from "./board-pictures.ts";
import { BoardSurface } from "./board-surface.ts";
import { boxOf, type Corner, cornersOf, fieldsOfBox, placedPicture } from "./boxes.ts";
import { CanvasModel, type Gesture, type Hand, ToolSettings } from "./hand.ts";
import { SelectionFrame } from "./selection-frame.ts";
import { TextEditor, TextSettings } from "./text-editor.ts";
import { layOutText, placeNote } from "./tools/box.ts";
import { erase } from "./tools/eraser.ts";
import { moveObject, resizeObject } from "./tools/move.ts";
import { drawShape } from "./tools/shape.ts";
import { drawStroke } from "./tools/stroke.ts";

/** Milliseconds between two messages about what I draw: smooth for others, and few enough for hundreds who watch. */
const sendingPause = 50;
/** Milliseconds after its last message until somebody's pointer fades. */
const cursorStay = 2000;
const cursorColours = ["#df6118", "#2f6fd0", "#0c7f68", "#9510ac", "#b3284b", "#5b6b00"];

export interface DrawersCursor extends Point {
  name: string;
  colour: string;
  fading?: ReturnType<typeof setTimeout>;
}

/** The pressed handle of what is selected. */
function handleAt({ target }: PointerEvent) {
  const { id } = target as Element;
  return /^rs[1-4]$/.test(id) ? (id as Corner) : null;
}

/** The board of this page: what lies on it, the chosen tool, and what the hand does. It knows no room. */
@Service()
export class WbService extends ToolSettings implements Hand {
  /** The chosen tool, or the kind of the object that was pressed last. */
  _objClicked: CanvasModel | null = CanvasModel.pencil;
  _currentlyAccessingObj: string | null = null;
  _allSelectionEnable = false;
  /** The tool whose options stand open beside the palette. */
  toolPanel: CanvasModel | null = null;
  readonly cursors = new Map<string, DrawersCursor>();

  /** Emits my changes, for the room. */
  readonly _shareWBDataToPeerSub = new Subject<WbData>();
  /** Emits where on the board my hand is. */
  readonly pointed = new Subject<Point>();

  readonly copy = new BoardCopy((ids) => this.surface.refresh(ids));
  readonly objects = this.copy.objects;
  readonly pictures = new BoardPictures();
  readonly surface = new BoardSurface(this.objects, this.pictures, (id) => {
    const held = this.copy.held.get(id);
    if (held?.isMoved) return "moved by another";
    return held || id === this.#inHand ? "held" : null;
  });
  readonly frame = new SelectionFrame();
  readonly text = new TextEditor(this, this.surface);

  #gesture: Gesture | null = null;
  #inHand: string | null = null;
  #pointer: Point = { x: 0, y: 0 };
  #count = 0;
  #sending: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    super();
    this.surface.onDraw = () => this.#frameSelected();
  }

  panelOptionsClicked(tool: CanvasModel) {
    this._objClicked = tool;
    this.sideNavOptionsClicked(tool);
  }

  sideNavOptionsClicked(tool: CanvasModel) {
    this.text.close();
    if (tool !== CanvasModel.colorFill && tool !== CanvasModel.shapeClick) this.select(null);
  }

  /** Whether the next press draws instead of taking what lies there. */
  get isDrawing() {
    const tool = this._objClicked;
    return tool === "pencil" || tool === "eraser" || tool === "textRectangle" || !!tool?.startsWith("draw");
  }

  get isPressed() {
    return this.#gesture !== null;
  }

  setMouseClickedVales(event: PointerEvent, at: Point) {
    this.toolPanel = null;
    this.#pointer = at;
    this._allSelectionEnable = false;
    const written = handleAt(event) ? this.text.pause() : null;
    if (!written) this.text.close();
    const gesture = this.#begin(event, at);
    this.#gesture = gesture && written ? this.#thenWriteOn(gesture, written) : gesture;
  }

  setMouseMove(event: PointerEvent, points: readonly Point[]) {
    this.#pointer = points.at(-1) ?? this.#pointer;
    this.#gesture?.move(points, event);
  }

  setMouseUp(isCancelled = false) {
    const gesture = this.#gesture;
    this.#gesture = null;
    gesture?.end(isCancelled);
  }

  /** Opens the box again after it was pulled at while somebody wrote in it. */
  #thenWriteOn(gesture: Gesture, id: string): Gesture {
    const end = (isCancelled: boolean) => {
      gesture.end(isCancelled);
      this.text.open(id);
    };
    return { ...gesture, end };
  }

  #begin(event: PointerEvent, at: Point): Gesture | null {
    switch (this._objClicked) {
      case "pencil":
        return drawStroke(this, at);
      case "eraser":
        return erase(this, at);
      case "drawEllipse":
        return drawShape(this, "ellipse", at);
      case "drawRectangle":
        return drawShape(this, "rectangle", at);
      case "drawTriangle":
        return drawShape(this, "triangle", at);
      case "drawLine":
        return drawShape(this, "line", at);
      case "textRectangle":
        return layOutText(this, this.frame, this.text, at);
      case "drawSticky":
        return placeNote(this, this.text, at);
      default:
        return this.#take(event, at);
    }
  }

  /** Takes what was pressed: a handle of what is selected, or an object. */
  #take(event: PointerEvent, at: Point): Gesture | null {
    const { clientX, clientY } = event;
    const selected = this._currentlyAccessingObj;
    const handle = handleAt(event);
    if (selected && handle) return resizeObject(this, selected, handle);
    const object = this.#objectAt(clientX, clientY);
    if (!object || this.copy.held.has(object.id)) {
      this.select(null);
      return null;
    }
    this._objClicked = object.type;
    this.select(object.id);
    return moveObject(this, object.id, at, () => {
      if (object.type === "text" || object.type === "sticky") this.text.open(object.id, { x: clientX, y: clientY });
    });
  }

  /** The uppermost object that can be moved. What is seen through a shape without a fill comes before the shape. */
  #objectAt(x: number, y: number) {
    const under = document.elementsFromPoint(x, y).flatMap((element) => {
      const object = this.objects.get(element.id);
      return object && object.type !== "pencil" ? { object, element } : [];
    });
    const isOnLine = ({ object, element }: (typeof under)[number]) => {
      if (!("shapeFillColor" in object) || object.shapeFillColor !== "transparent") return true;
      const shape = element as SVGGeometryElement;
      const place = new DOMPoint(x, y).matrixTransform(shape.getScreenCTM()?.inverse());
      return shape.isPointInStroke(place);
    };
    return (under.find(isOnLine) ?? under[0])?.object;
  }

  newId(kind: WbObject["type"]) {
    const random = crypto.getRandomValues(new Uint32Array(1))[0] ?? 0;
    return `${kind}${String(++this.#count)}-${random.toString(16).padStart(8, "0")}`;
  }

  change(record: WbData) {
    const phase = "objDrawDragTypingResize" in record ? record.objDrawDragTypingResize : WbOpKind.focusOut;
    if (phase === WbOpKind.focusOut) this.#inHand = null;
    else if ("id" in record && phase !== WbOpKind.borderColor && phase !== WbOpKind.fillColor) this.#inHand = record.id;
    this.copy.add(record);
    if (!this.#sending) this.#send();
  }

  /** Sends the first change at once, and further ones together some 20 times a second. */
  #send() {
    const records = this.copy.takeUnsent();
    this.#sending = records.length ? setTimeout(() => this.#send(), sendingPause) : undefined;
    for (const record of records) this._shareWBDataToPeerSub.next(record);
    const written = this.objects.get(this.text.id ?? "");
    if (records.length) this.pointed.next(written ? cornersOf(boxOf(written)).rs3 : this.#pointer);
  }

  select(id: string | null) {
    this._currentlyAccessingObj = id;
    this._allSelectionEnable = false;
    this.#frameSelected();
  }

  finish(kind: CanvasModel) {
    this._objClicked = kind;
  }

  #frameSelected() {
    if (this._allSelectionEnable) this.frame.show([...this.objects.values()], false);
    else {
      const selected = this.objects.get(this._currentlyAccessingObj ?? "");
      if (!selected) this._currentlyAccessingObj = null;
      this.frame.show(selected ? [selected] : [], true);
    }
  }

  selectAllObjects() {
    this.select(null);
    this._allSelectionEnable = true;
    this.#frameSelected();
  }

  /** Places a picture that the room has as a file. */
  drawImg(src: string, { file, width, height }: SmallPicture) {
    const id = this.newId("image");
    this.pictures.add(src, file);
    const geometry = fieldsOfBox("image", placedPicture(width, height));
    this.change({ type: "image", id, objDrawDragTypingResize: WbOpKind.draw, src, ...geometry });
    this.change({ type: "image", id, objDrawDragTypingResize: WbOpKind.focusOut });
    this._objClicked = CanvasModel.image;
    this.select(id);
  }

  pictureCame(src: string, picture: Blob | null) {
    if (picture) this.pictures.add(src, picture);
    else this.pictures.miss(src);
    const shown = [...this.objects.values()].filter((object) => object.type === "image" && object.src === src);
    if (picture) this.surface.refresh(shown.map(({ id }) => id));
  }

  /** Deletes what is selected, for everyone. */
  removeSelectedOBJ() {
    this.text.close();
    if (this._allSelectionEnable) this.clearWB();
    else if (this._currentlyAccessingObj) this.change({ type: "removeObj", id: this._currentlyAccessingObj });
    this.select(null);
  }

  /** Empties the board, for everyone. */
  clearWB() {
    if (this.objects.size) this.change({ type: "clearAll" });
    this.select(null);
  }

  onChangePencilColor(colour: string) {
    this._pencilColor = colour;
  }

  onChangeShapeBorderColor(shapeBorderColor: string) {
    this._shapeBorderColor = shapeBorderColor;
    this.#recolour({ objDrawDragTypingResize: WbOpKind.borderColor, shapeBorderColor });
  }

  shapeColorFill(shapeFillColor: string) {
    this._shapeFillColor = shapeFillColor;
    this.#recolour({ objDrawDragTypingResize: WbOpKind.fillColor, shapeFillColor });
  }

  textBoxBackColor(colour: string) {
    this.text._textBoxBackColor = colour;
    this.text.setBackground(colour);
  }

  stickyBackColor(colour: string) {
    this.text._stickyNoteColor = colour;
    this.text.setBackground(colour);
  }

  #recolour(change: { objDrawDragTypingResize: "borderColor" | "fillColor" } & Partial<Record<string, string>>) {
    const object = this.objects.get(this._currentlyAccessingObj ?? "");
    if (object && /ellipse|rectangle|triangle|line/.test(object.type))
      this.change({ type: object.type, id: object.id, ...change });
  }

  /** Takes what happened in the room, including my own changes. */
  peerWBDataReceived(entries: readonly WbEntry[], me: string) {
    this.copy.receive(entries, me);
  }

  refused(record: WbData) {
    this.copy.refuse(record);
    if (!("id" in record) || record.id !== this.#inHand) return;
    this.#dropGesture();
    this.select(null);
  }

  /** Takes the board when it opens and after a lost connection. Further parts of a large one go to `copy`. */
  ifNewPeerRefreshPage(objects: readonly WbObject[], state: BoardState) {
    this.copy.replace(objects, state, this.#inHand === null ? [] : [this.#inHand]);
    this.#send();
  }

  cursorHostData({ id, name, x, y, type }: PersonsCursor) {
    const before = this.cursors.get(id);
    clearTimeout(before?.fading);
    if (!type || x === "" || y === "") {
      this.cursors.delete(id);
      return;
    }
    const colour = before?.colour ?? cursorColours[this.cursors.size % cursorColours.length] ?? "";
    const fading = setTimeout(() => this.cursors.delete(id), cursorStay);
    this.cursors.set(id, { name, colour, fading, x: x * boardSize.width, y: y * boardSize.height });
  }

  /** Drops what I have in my hand, as I may no longer draw. */
  clearWBHostremoveAccess() {
    this.text.close();
    this.#dropGesture();
    this.select(null);
  }

  /** Empties the closed board and resets its tools. */
  setAllWBDefault() {
    this.clearWBHostremoveAccess();
    this.copy.clear();
    this.cursors.clear();
    this.pictures.clear();
    Object.assign(this, new ToolSettings());
    Object.assign(this.text, new TextSettings());
    this._objClicked = CanvasModel.pencil;
  }

  #dropGesture() {
    const id = this.#inHand;
    this.#gesture = null;
    this.#inHand = null;
    if (id) this.surface.refresh([id]);
  }
}
