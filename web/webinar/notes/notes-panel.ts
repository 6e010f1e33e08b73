/*
 * Puts a Quill editor into a panel and writes what is typed into the webinar's state, as HTML for
 * the PDF and as Quill's pieces for reopening. Two of Quill's modules are replaced as the module
 * loads, before an editor can be made. The editor reads the stored contents once, after the first
 * render; from then on data flows from the editor to the state. The one way back is ngDoCheck,
 * which empties the editor when the text in the state has become empty.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  ElementRef,
  inject,
  ViewChild,
  ViewEncapsulation,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import hljs from "highlight.js/lib/common";
import Quill, { type Range } from "quill";
import Clipboard from "quill/modules/clipboard";
import Syntax from "quill/modules/syntax";
import { RoomClient } from "../../room/room-client.ts";
import { WebinarService } from "../webinar-service.ts";
import { NotesFile } from "./notes-file.ts";

/** Finds out by itself in which language some code is written. */
class AnySyntax extends Syntax {
  /**
   * Ignores the language Quill would pass. The key must be among the languages in
   * takeNotesEditorModules, as Quill treats code of an unknown language as plain text.
   */
  override highlightBlot(text: string) {
    return super.highlightBlot(text, "any");
  }
}
// The last argument says that replacing the built-in module is meant; without it Quill logs a
// warning.
Quill.register("modules/syntax", AnySyntax, true);

/** Takes text from elsewhere without its colours, which were made for another ground, and a table with its head. */
class NotesClipboard extends Clipboard {
  /**
   * Marks copied HTML as the editor's own, so that normalizeHTML can tell it from foreign HTML
   * when it is pasted again.
   */
  override onCopy(...copied: [range: Range, isCut: boolean]) {
    const { html, text } = super.onCopy(...copied);
    return { html: `<span data-notes>${html}</span>`, text };
  }

  override normalizeHTML(pasted: Document) {
    super.normalizeHTML(pasted);
    // The child nodes are copied into an array first, as the live list would skip nodes while some
    // are removed.
    for (const part of pasted.querySelectorAll("table, thead, tbody, tr"))
      for (const child of [...part.childNodes]) if (child instanceof Text) child.remove(); // white space around cells
    // Quill's tables know only td cells, so a head cell becomes a td with the same children; its
    // attributes, style included, are left behind.
    for (const head of pasted.querySelectorAll("th")) {
      const cell = pasted.createElement("td");
      cell.append(...head.childNodes);
      head.replaceWith(cell);
    }
    // Own copies leave here and keep the colours chosen in the editor. The table steps above must
    // come earlier, as they apply to both kinds.
    if (pasted.querySelector("[data-notes]")) return;
    for (const { style } of pasted.querySelectorAll<HTMLElement>("[style]")) style.color = style.backgroundColor = "";
  }
}
Quill.register("modules/clipboard", NotesClipboard, true);

/**
 * Quill calls highlight in an order of arguments that depends on versionString, with the text
 * first since version 11. The language that follows is dropped, and highlightAuto finds one.
 */
const takeNotesEditorModules = {
  syntax: {
    hljs: { versionString: hljs.versionString, highlight: (text: string) => hljs.highlightAuto(text) },
    languages: [{ key: "any", label: "Code" }],
  },
  toolbar: [
    ["bold", "italic", "underline", "strike"],
    ["blockquote", "code-block"],
    [{ header: 1 }, { header: 2 }],
    [{ list: "ordered" }, { list: "bullet" }],
    [{ script: "sub" }, { script: "super" }],
    [{ indent: "-1" }, { indent: "+1" }],
    [{ direction: "rtl" }],
    [{ size: ["small", false, "large", "huge"] }],
    [{ header: [1, 2, 3, 4, 5, 6, false] }],
    [{ color: [] }, { background: [] }],
    [{ font: [] }],
    [{ align: [] }],
    ["clean"],
    ["link", "image", "code"],
  ],
};

/** Names for the editor's own buttons and menus, which show only signs. */
const buttonNames: Record<string, string> = {
  bold: "Bold",
  italic: "Italic",
  underline: "Underline",
  strike: "Strike through",
  blockquote: "Quote",
  "code-block": "Code block",
  "header: 1": "Heading 1",
  "header: 2": "Heading 2",
  "list: ordered": "Numbered list",
  "list: bullet": "Bulleted list",
  "script: sub": "Subscript",
  "script: super": "Superscript",
  "indent: -1": "Indent less",
  "indent: +1": "Indent more",
  "direction: rtl": "Right to left",
  clean: "Remove formatting",
  link: "Link",
  image: "Picture",
  code: "Code",
};
/**
 * Each key is also the end of a class name, as in ql-size, by which the constructor finds the
 * menu.
 */
const menuNames = {
  size: "Text size",
  header: "Heading",
  color: "Text color",
  background: "Highlight",
  font: "Font",
  align: "Alignment",
};

/** My notes beside the event. */
@Component({
  selector: "notes-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  encapsulation: ViewEncapsulation.None, // the editor brings its own elements
  imports: [MatButton, MatIcon, MatIconButton],
  host: { class: "panel", role: "region", "aria-label": "Notes" },
  styleUrls: ["../../../node_modules/quill/dist/quill.snow.css", "./notes-panel.css"],
  template: `
    <header>
      <h2 class="grow">NOTES</h2>
      <button matIconButton class="vimo-small" aria-label="Close notes" (click)="webinar.takeNoteDialog()">
        <mat-icon>close</mat-icon>
      </button>
    </header>
    <div class="editor"><div #editor></div></div>
    <footer #actions tabindex="-1">
      <button matButton class="vimo-small" [disabled]="!webinar.takeNotesText" (click)="webinar.clearTakeNotes()">
        Discard
      </button>
      <button
        matButton="filled"
        class="vimo-small"
        [disabled]="!webinar.takeNotesText || file.isBusy"
        [attr.aria-busy]="file.isBusy"
        (click)="saveNotesContent()"
      >
        Save as PDF
      </button>
    </footer>
  `,
})
export class NotesPanel implements DoCheck {
  readonly webinar = inject(WebinarService);
  readonly file = inject(NotesFile);
  readonly #room = inject(RoomClient);
  @ViewChild("editor") editor!: ElementRef<HTMLElement>;
  @ViewChild("actions") actions!: ElementRef<HTMLElement>;
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Unset until the first render is done, so ngDoCheck has to cope without it.
   */
  #quill?: Quill;

  constructor() {
    afterNextRender({
      write: () => {
        const quill = new Quill(this.editor.nativeElement, { theme: "snow", modules: takeNotesEditorModules });
        // Asks for the text, not the contents, because clearTakeNotes in NotesState empties only
        // the text and may leave old contents behind.
        if (this.webinar.takeNotesText) quill.setContents(this.webinar.takeNotesContents);
        quill.history.clear(); // undoing it would empty the notes
        for (const [name, value] of Object.entries({
          role: "textbox",
          "aria-multiline": "true",
          "aria-label": "Notes",
          "aria-description": "Escape leads on to the buttons",
        }))
          quill.root.setAttribute(name, value);
        // Quill has put its own key into aria-label, which is looked up and overwritten: "header:
        // 1" becomes "Heading 1". A button added to the toolbar needs an entry in buttonNames, or
        // its label ends up empty.
        for (const button of this.#element.querySelectorAll<HTMLElement>(".ql-toolbar button"))
          button.ariaLabel = button.title = buttonNames[button.ariaLabel ?? ""] ?? "";
        for (const [menu, name] of Object.entries(menuNames))
          this.#element.querySelector(`.ql-picker.ql-${menu} .ql-picker-label`)?.setAttribute("aria-label", name);
        quill.keyboard.addBinding({ key: "Escape" }, () => this.actions.nativeElement.focus()); // Tab writes a tab
        // An empty editor has length 1, as Quill keeps a final line break: "Hi" has length 3 and
        // is stored as HTML, nothing typed is stored as "". Both fields are set before the room
        // hears of the change. The listener comes after the first filling, which therefore isn't
        // reported as a change.
        quill.on("text-change", () => {
          this.webinar.takeNotesText = quill.getLength() > 1 ? quill.root.innerHTML : "";
          this.webinar.takeNotesContents = quill.getContents().ops;
          this.#room.notesChanged();
        });
        // Setting the selection also focuses the editor, here with the cursor at the end.
        if (this.webinar.areNotesWanted) quill.setSelection(quill.getLength());
        this.#quill = quill;
      },
    });
  }

  /** Empties the editor when the notes are discarded. */
  ngDoCheck() {
    const quill = this.#quill;
    // The length check keeps this from running again at later checks. Typed text isn't at risk, as
    // the listener above fills takeNotesText along with the editor.
    if (quill && !this.webinar.takeNotesText && quill.getLength() > 1) quill.setContents([]);
  }

  async saveNotesContent() {
    await this.file.save(this.webinar.takeNotesText, this.#room.ME_event?.eventName ?? "");
  }
}
