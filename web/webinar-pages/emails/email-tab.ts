/*
 * Connects the mail editor with the page: field panels, picture choice, drag and drop, keys and
 * the notice about sending. Edits pass from here to an EmailEditor that this component provides
 * for itself, so the selection lasts as long as the tab, while the mails stay in the wizard. The
 * state of sending is asked for once, on construction, and reaches the screen through a getter.
 * Picture choice and the reset question wait for the host, and change nothing when the host backs
 * out.
 */
import { type CdkDragDrop, CdkDrag, CdkDropList } from "@angular/cdk/drag-drop";
import { CdkScrollable } from "@angular/cdk/scrolling";
import { ChangeDetectionStrategy, Component, ElementRef, HostListener, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import { footerWords, rights, subjectText, withExamples } from "../../../protocol/webinar/mail-markup.ts";
import type { EmailBlock, EmailBlockType } from "../../../protocol/webinar/mail-template.ts";
import { VerifyEmail } from "../../account/profile/verify-email.ts";
import { asks } from "../../core/dialogs/asks.ts";
import { stepOf } from "../../core/keys.ts";
import { FieldPanel, type PanelChange, type PanelValues } from "../../core/look/field-panel.ts";
import { Named } from "../../core/look/named.ts";
import { OrderHandle } from "../../core/look/order-handle.ts";
import { UndoButtons } from "../../core/look/undo-buttons.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { MediaField, type PickedMedia } from "../page-builder/media-field.ts";
import { typeIntoText } from "../page-builder/type-into-text.ts";
import { EmailBlockView } from "./email-block.ts";
import { EmailEditor } from "./email-editor.ts";
import { addedBlocks, emailFields, rules, subjectField } from "./email-fields.ts";

/** The tab in which a host decides what people hear of the webinar, and when. */
@Component({
  selector: "app-email",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CdkDrag,
    CdkDropList,
    CdkScrollable,
    EmailBlockView,
    FieldPanel,
    MatButton,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    MatSlideToggle,
    MediaField,
    Named,
    OrderHandle,
    UndoButtons,
    VerifyEmail,
  ],
  providers: [EmailEditor],
  templateUrl: "./email-tab.html",
  styleUrls: ["../wizard/editor-frame.css", "../page-builder/design-panel.css", "./email-tab.css"],
})
export class EmailTab {
  /**
   * Has to stand above parent, which is read from it.
   */
  readonly editor = inject(EmailEditor);
  readonly parent = this.editor.parent;
  readonly #dialog = inject(MatDialog);
  readonly #remote = inject(WebinarRemote);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly rules = rules;
  readonly addedBlocks = addedBlocks;
  readonly subjectField = subjectField;
  readonly footerWords = footerWords;
  readonly rights = rights();
  readonly textVariables = ["{first_name}", "{{webinar_name}}", "{join_link}"];
  /** Why mails don't leave yet. */
  get mailState() {
    const { heldUntil } = this.parent;
    // The wizard's reason takes precedence over what the server said. It is joined on without a
    // space in between.
    return heldUntil ? `Emails are sent${heldUntil}` : this.#delivery;
  }
  #delivery = "";

  constructor() {
    void this.#askMailState();
  }

  get processedSubject() {
    return withExamples(subjectText(this.editor.template.subject, this.editor.webinar));
  }

  /** Opens the whole mail's settings after a press beside the mail. */
  onBackground({ target }: Event) {
    // A press inside the mail is left alone, so it doesn't close the block that the host is
    // working on.
    if (target instanceof Element && !target.closest(".mail")) this.editor.selectGlobalSettings();
  }

  fieldsOf(block: EmailBlock) {
    const fields = emailFields[block.type] ?? [];
    // The link of a locked button is left out. A button whose url is "{join_link}" can't be
    // deleted, so its panel offers just text and colour, and the way into the webinar stays as it
    // is.
    return this.isLockedButton(block) ? fields.filter(({ key }) => key !== "url") : fields;
  }
  isLockedButton = (block: EmailBlock) => block.type === "button" && !this.editor.canDelete(block);
  valuesOf = ({ data }: EmailBlock) => data as PanelValues;

  changeField(block: EmailBlock, { key, value }: PanelChange) {
    // One field sets the space on both sides of a divider: "24px" for paddingTop also becomes
    // paddingBottom. For other keys this is false, and spreading false adds nothing.
    const space = key === "paddingTop" && { paddingBottom: value };
    // Typing in one field gives the same name each time, such as "height of" and the block's id,
    // so the history can tell these changes from those of another field.
    this.editor.changeData(block, { [key]: value, ...space }, `${key} of ${block.id}`);
  }

  /** The picture of a block, or "" for the stand-in of a new one. */
  pictureOf(block: EmailBlock & { type: "image" | "video" }) {
    const source = block.type === "image" ? block.data.src : block.data.thumbnailSrc;
    return source?.includes("placeholder") ? "" : source;
  }

  insertVariable(block: EmailBlock & { type: "text" }, variable: string) {
    // Adds to the end of the text, not at the cursor. "Hi" and {first_name} give "Hi {first_name}
    // ", and missing content counts as empty.
    this.editor.changeData(block, { content: `${block.data.content ?? ""} ${variable} ` });
  }

  async onImageUpload(block: EmailBlock & { type: "image" | "video" }, picked: PickedMedia) {
    // Read before the wait, because the host may open another mail while choosing. The picture
    // then still goes to the mail it was chosen for.
    const { selectedTemplateKey } = this.editor;
    const { file } = (await picked) ?? {};
    // Nothing was picked, so the block keeps the picture it has.
    if (!file) return;
    const [key, before] =
      block.type === "image"
        ? (["src", block.data.src] as const)
        : (["thumbnailSrc", block.data.thumbnailSrc] as const);
    // Takes the file together with the address it replaces, and gives back the address that the
    // block will store.
    const address = this.parent.files.hold(file, before ?? "");
    this.editor.changeDataIn(selectedTemplateKey, block, { [key]: address });
  }
  removeMedia(block: EmailBlock) {
    // Null overwrites the old address when the fields are merged, and the preview reads it as no
    // picture.
    this.editor.changeData(block, { [block.type === "image" ? "src" : "thumbnailSrc"]: null });
  }

  addBlock(type: EmailBlockType) {
    this.reveal(this.editor.addBlock(type));
  }

  /** Scrolls the preview to a block. */
  reveal(id: string) {
    // The timeout lets Angular draw a block that was just added, as before that there is no
    // element to find. The id is escaped because it may hold characters that mean something in a
    // selector.
    setTimeout(() => {
      this.#element.querySelector(`#block-${CSS.escape(id)}`)?.scrollIntoView({ block: "nearest" });
    });
  }

  dropBlock({ previousIndex, currentIndex }: CdkDragDrop<unknown>) {
    this.editor.dropBlock(previousIndex, currentIndex);
  }

  async resetTemplate() {
    const isMeant = await asks(this.#dialog, {
      headerMessage: "Reset this email?",
      descriptionMessage: "It becomes what it was at first. Undo brings yours back.",
      noOptionMessage: "Cancel",
      yesOptionMessage: "Reset",
    });
    if (isMeant) this.editor.resetTemplate();
  }

  @HostListener("document:keydown", ["$event"]) handleKeyDown(event: KeyboardEvent) {
    const step = stepOf(event);
    // Keys other than undo and redo may be meant for the selected text block.
    if (!step) this.#typeIntoText(event);
    if (!step || this.parent.loading) return;
    // The step is the name of the editor's method, undo or redo.
    this.editor[step]();
    // Keeps the browser from also running its own undo in a focused input.
    event.preventDefault();
  }

  #typeIntoText(event: KeyboardEvent) {
    const { activeElement } = document;
    const { selectedBlock: block } = this.editor;
    // Typing is passed on when nothing has the focus or when the block itself has it. In a field
    // or on a button the key belongs to that element.
    const isOnBlock = activeElement === document.body || activeElement?.id === `block-${block?.id ?? ""}`;
    if (block?.type === "text" && isOnBlock) typeIntoText(event, this.#element);
  }

  async #askMailState() {
    const { eventId } = this.parent.webinar;
    // A webinar without an id can't be asked about. When the wizard already gives a reason, the
    // answer would stay hidden behind it.
    if (!eventId || this.mailState) return;
    try {
      const { delivers, waiting } = await this.#remote.getMailState(eventId);
      if (!delivers) this.#delivery = "No mail server is set up: people find their emails in their Vimo account";
      else if (waiting) this.#delivery = `${String(waiting)} ${waiting === 1 ? "email is" : "emails are"} on the way`;
    } catch (error) {
      // The notice is a side matter, so a failure goes to the console and the tab works on without
      // it.
      console.error("Emails:", error);
    }
  }
}
