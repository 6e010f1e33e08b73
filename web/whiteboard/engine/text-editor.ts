import { Subject } from "rxjs";
import { escapeMarkup } from "../../../protocol/markup.ts";
import { boardLimits, WbOpKind, type WbObject } from "../../../protocol/room/whiteboard.ts";
import { letGo } from "./board-copy.ts";
import type { BoardSurface } from "./board-surface.ts";
import { cleanBoxMarkup } from "./box-markup.ts";
import { familyWithEmoji } from "./box-view.ts";
import type { Hand } from "./hand.ts";

/** The page's rich-text commands that format a text. */
export const TextFormatCommands = {
  bold: "bold",
  italic: "italic",
  underline: "underline",
  strikeThrough: "strikeThrough",
  hiliteColor: "hiliteColor",
  justifyLeft: "justifyLeft",
  justifyCenter: "justifyCenter",
  justifyRight: "justifyRight",
  fontName: "fontName",
  fontSize: "fontSize",
  foreColor: "foreColor",
} as const;
type TextFormatCommand = keyof typeof TextFormatCommands;

const highlight = "rgb(255, 255, 0)";
/** An invisible colour for plain text, as what is typed in a highlighted text would go on in its colour. */
const plain = "rgba(255, 255, 255, 0.01)";

/** How new text looks: what was chosen last, or what the caret stands in. */
export class TextSettings {
  _fontName = "Arial";
  _fontSize = 5;
  _fontWeight: "bold" | "normal" = "normal";
  _fontStyle: "italic" | "normal" = "normal";
  _textDecoration: "underline" | "none" = "none";
  _textStrikeThrough: "strike" | "none" = "none";
  _textHighlight: typeof highlight | "none" = "none";
  /** "start" is the side where the script begins. */
  _textAlign: "start" | "left" | "center" | "right" = "start";
  _textColor = "#1A1A1A";
  _textBoxBackColor = "transparent";
  _stickyNoteColor = "#fff1aa";
}

const atStart = new TextSettings();

const noBreak = "\u00A0";
const tab = noBreak.repeat(4);
/** Letters that a text's colour, font and the like may take. */
const lettersOfLook = 300;
const markupOfSign = (sign: string) => (sign === "\n" ? "<br>" : sign === noBreak ? "&nbsp;" : escapeMarkup(sign));

/** Commands that are on or off, with what they leave in the settings while they are on. */
const marks = {
  // Before the others, as aligning a line forgets what was to come on it.
  justifyLeft: ["_textAlign", "left"],
  justifyCenter: ["_textAlign", "center"],
  justifyRight: ["_textAlign", "right"],
  bold: ["_fontWeight", "bold"],
  italic: ["_fontStyle", "italic"],
  underline: ["_textDecoration", "underline"],
  strikeThrough: ["_textStrikeThrough", "strike"],
  hiliteColor: ["_textHighlight", highlight],
} as const satisfies Partial<Record<TextFormatCommand, [keyof TextSettings, string]>>;
export type TextMark = keyof typeof marks;
const allMarks = Object.keys(marks) as TextMark[];

const sizes = ["x-small", "small", "medium", "large", "x-large", "xx-large", "xxx-large"];

/** The place in a text at a point of the window. */
function caretAt({ x, y }: { x: number; y: number }) {
  const caret = document.caretPositionFromPoint?.(x, y);
  if (caret) return { node: caret.offsetNode, offset: caret.offset };
  const range = document.caretRangeFromPoint?.(x, y); // Safari's
  return range && { node: range.startContainer, offset: range.startOffset };
}

/** The text box or note that I write in. Nobody else can write there, which would garble an input method's text. */
export class TextEditor extends TextSettings {
  id: string | null = null;
  /** Emits when the end of a pasted text was left out. */
  readonly shortened = new Subject<void>();
  readonly #hand: Hand;
  readonly #surface: BoardSurface;
  #box: HTMLElement | null = null;
  /** The selection, restored before a command as an opened list takes it away. */
  #range: Range | null = null;
  #listening = new AbortController();

  constructor(hand: Hand, surface: BoardSurface) {
    super();
    this.#hand = hand;
    this.#surface = surface;
  }

  /** The style text of a new box. */
  styleOf(background: string) {
    return `background-color: ${background}; font-family: ${this._fontName}; font-size: ${sizes[this._fontSize - 1] ?? "large"}`;
  }

  open(id: string, at?: { x: number; y: number }) {
    const object = this.#object(id);
    if (!object || this.id === id) return;
    this.close();
    this.id = id;
    const isNew = !object.text;
    // Everybody learns that I hold it, and it moves to the upper surface before it gets the focus.
    this.#hand.change({ type: object.type, id, objDrawDragTypingResize: WbOpKind.typing, text: object.text });
    this.#surface.draw();
    const box = this.#surface.elementOf(id)?.firstElementChild as HTMLElement | undefined;
    if (!box) return;
    this.#box = box;
    box.contentEditable = "true";
    box.focus({ preventScroll: true });
    const caret = at && caretAt(at);
    if (caret && box.contains(caret.node)) getSelection()?.collapse(caret.node, caret.offset);
    else getSelection()?.selectAllChildren(box);
    if (!caret) getSelection()?.collapseToEnd();
    if (isNew) this.#startAsBefore();
    this.#listen(box);
  }

  /** Closes the box. An emptied text box goes, an empty note stays. */
  close() {
    const object = this.#object(this.id ?? "");
    const box = this.#box;
    this.pause();
    if (object?.type === "text" && !box?.textContent.trim()) this.#hand.change({ type: "removeObj", id: object.id });
    else if (object) this.#hand.change(letGo(object));
  }

  /** Stops writing but keeps the box in my hand, even an empty one. Returns the id to open again. */
  pause() {
    const { id } = this;
    const box = this.#box;
    this.id = this.#box = this.#range = null;
    this.#listening.abort();
    if (box) {
      box.contentEditable = "false";
      box.blur();
    }
    return id;
  }

  fontStyle(command: TextFormatCommand, value?: string) {
    if (command === "foreColor" && value) this._textColor = value;
    if (!this.#box) return;
    this.#restoreRange();
    document.execCommand(command, false, command === "fontName" ? familyWithEmoji(value ?? this._fontName) : value);
    this.#readState();
    this.#send();
  }

  /** Formats the selected text and what comes next, or the next box if none is open. */
  toggle(mark: TextMark) {
    const isOn = this.isOn(mark);
    const noColour = this.#range?.collapsed ? plain : "transparent";
    if (this.#box) this.fontStyle(mark, isOn ? noColour : highlight);
    else this.#set(mark, !isOn);
  }

  isOn(mark: TextMark) {
    const [setting, word] = marks[mark];
    return this[setting] === word;
  }

  #set(mark: TextMark, isOn: boolean) {
    const [setting, word] = marks[mark];
    if (isOn !== this.isOn(mark)) Object.assign(this, { [setting]: isOn ? word : atStart[setting] });
  }

  /** Colours the whole box. */
  setBackground(colour: string) {
    const object = this.#object(this.id ?? "");
    if (!object) return;
    const style = object.style.replace(/background-color: [^;]*/, `background-color: ${colour}`);
    this.#hand.change({ type: object.type, id: object.id, objDrawDragTypingResize: WbOpKind.typing, style });
  }

  #listen(box: HTMLElement) {
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    box.addEventListener("input", () => this.#send(), { signal });
    box.addEventListener(
      "paste",
      (event) => {
        event.preventDefault();
        this.#paste(event.clipboardData?.getData("text/plain") ?? "");
      },
      { signal },
    );
    box.addEventListener("keydown", ({ key }) => key === "Escape" && this.close(), { signal });
    box.addEventListener(
      "focusout",
      ({ relatedTarget: next }) => {
        // The toolbar and its lists only borrow the focus.
        if (next instanceof Element && !next.closest("#wbTextOp, .cdk-overlay-container")) this.close();
      },
      { signal },
    );
    document.addEventListener("selectionchange", () => this.#selected(), { signal });
  }

  /** Inserts text in the look that the box has, and as much of it as there is room for. */
  #paste(text: string) {
    if (!getSelection()?.isCollapsed) document.execCommand("delete");
    const signs = [
      ...text
        .replace(/\r/g, "")
        .replace(/\t/g, tab)
        .replace(/ (?= )|^ /gm, noBreak),
    ];
    let room = boardLimits.letters - lettersOfLook - this.#markup.length;
    const end = signs.findIndex((sign) => (room -= markupOfSign(sign).length) < 0);
    const [first, ...others] = end < 0 ? signs : signs.slice(0, end);
    if (end >= 0) this.shortened.next();
    if (!first) return;
    document.execCommand("insertText", false, first); // only typed text takes a look that was chosen for what comes next
    document.execCommand("insertHTML", false, others.map(markupOfSign).join("")); // and this is quick with many lines
  }

  #selected() {
    const selection = getSelection();
    if (!this.#box || !selection?.rangeCount || !this.#box.contains(selection.anchorNode)) return;
    this.#range = selection.getRangeAt(0).cloneRange();
    this.#readState();
  }

  #restoreRange() {
    const selection = getSelection();
    if (!this.#range || document.activeElement === this.#box) return;
    this.#box?.focus({ preventScroll: true });
    selection?.removeAllRanges();
    selection?.addRange(this.#range);
  }

  #readState() {
    const line = getSelection()?.anchorNode?.parentElement?.closest<HTMLElement>("[style*=text-align], .wb-box");
    const isAtCaret = (mark: TextMark) => {
      const [setting, word] = marks[mark];
      if (setting === "_textAlign") return line?.style.textAlign === word;
      if (setting === "_textHighlight") return document.queryCommandValue("backColor") === word;
      return document.queryCommandState(mark);
    };
    for (const mark of allMarks) this.#set(mark, isAtCaret(mark));
  }

  #startAsBefore() {
    for (const mark of allMarks.filter((mark) => this.isOn(mark))) document.execCommand(mark, false, highlight);
    document.execCommand("foreColor", false, this._textColor);
  }

  #send() {
    const object = this.#object(this.id ?? "");
    if (!object || !this.#box) return;
    if (this.#markup.length > boardLimits.letters) document.execCommand("undo");
    const { type, id } = object;
    this.#hand.change({ type, id, objDrawDragTypingResize: WbOpKind.typing, text: this.#markup });
  }

  get #markup() {
    return cleanBoxMarkup(this.#box?.innerHTML ?? "");
  }

  #object(id: string): Extract<WbObject, { type: "text" | "sticky" }> | null {
    const object = this.#hand.objects.get(id);
    return object?.type === "text" || object?.type === "sticky" ? object : null;
  }
}
