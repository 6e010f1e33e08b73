/*
 * Holds which mail and which block are open, and carries out the edits that the tab asks for. The
 * mails themselves live in the wizard's emailData. An edit of the open mail goes through change,
 * which first hands the old template to that mail's history and then stores a new one. Undo and
 * redo store directly, so they make no steps of their own. Getters read emailData afresh, so
 * nothing here has to be refreshed after a store.
 */
import { inject, Injectable } from "@angular/core";
import { type MailedWebinar, mailedWebinar } from "../../../protocol/webinar/mail-markup.ts";
import {
  defaultMails,
  defaultTemplate,
  type EmailBlock,
  type EmailBlockType,
  type EmailTemplate,
  type MailKey,
  mailRules,
  newEmailBlock,
} from "../../../protocol/webinar/mail-template.ts";
import type { PanelValues } from "../../core/look/field-panel.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";

/** A webinar's mails while they are edited, one at a time. Each change makes a new value, for wizard and undo. */
@Injectable()
export class EmailEditor {
  readonly parent = inject(WebinarWizard);
  /** Mails that the host never changed, which are stored only after a change. */
  readonly #untouched = new Map<MailKey, EmailTemplate>();
  /**
   * Field initialisers run from top to bottom, and the mails getter reads parent, so parent has to
   * be set above this line.
   */
  selectedTemplateKey = this.mails.templateKey;
  selectedBlockId: string | null = null;
  activeRightTab: "rules" | "design" | "properties" = "rules";
  previewMode = false;

  constructor() {
    this.history.endStep();
  }

  /**
   * Follows the open mail, so undo in one mail leaves the others as they are.
   */
  get history() {
    return this.parent.steps.ofMail(this.selectedTemplateKey);
  }

  get mails() {
    return this.parent.emailData ?? defaultMails();
  }

  get template() {
    return this.templateOf(this.selectedTemplateKey);
  }
  get emailBlocks() {
    return this.template.blocks;
  }
  get selectedBlock() {
    return this.emailBlocks.find(({ id }) => id === this.selectedBlockId) ?? null;
  }

  /** What mails tell of the webinar, made once for each change as browsers take long to name a time zone. */
  get webinar(): MailedWebinar {
    const { webinar, appState, banner } = this.parent;
    // Comparing serialised text also notices a change made inside the same webinar object, which a
    // comparison of references would miss.
    const of = JSON.stringify([webinar, appState.UserPreference.timeZone, banner.imgurl]);
    if (this.#told?.of !== of) this.#told = { of, webinar: mailedWebinar(this.parent.record, banner.imgurl ?? "") };
    return this.#told.webinar;
  }
  #told: { of: string; webinar: MailedWebinar } | null = null;

  templateOf(key: MailKey) {
    const stored = this.mails.templates?.[key];
    // A stored mail without blocks counts as not stored.
    if (stored?.blocks.length) return stored;
    // Keeping the default template makes repeated reads return the same blocks. A selected id then
    // still finds its block, and unchanged blocks keep their references.
    const ready = this.#untouched.get(key) ?? defaultTemplate(key);
    this.#untouched.set(key, ready);
    return ready;
  }

  isOn = (key: MailKey) => this.mails.settings[mailRules[key]];

  /**
   * Replaces the settings without a step in the history, so undo doesn't flip a switch back.
   */
  switchRule(key: MailKey, isOn: boolean) {
    const { mails } = this;
    this.parent.emailData = { ...mails, settings: { ...mails.settings, [mailRules[key]]: isOn } };
  }

  loadTemplate(key: MailKey) {
    // The key has to change first, because the history getter depends on it: the step that ends
    // next belongs to the mail being opened.
    this.selectedTemplateKey = key;
    this.history.endStep();
    this.selectedBlockId = null;
    this.activeRightTab = "design";
  }

  resetTemplate() {
    this.change(defaultTemplate(this.selectedTemplateKey));
    this.selectedBlockId = null;
  }

  change(fields: Partial<EmailTemplate>, name: string | null = null) {
    // Records the template as it was, so this must come before the store. The name tells the
    // history which field changed, and is null for changes such as adding or moving a block.
    this.history.record(this.template, name);
    this.#store({ ...this.template, ...fields });
  }

  changeData({ id }: EmailBlock, fields: PanelValues, name: string | null = null) {
    this.#changeBlock(id, (block) => withData(block, fields), name);
  }

  /** Changes a block of any mail, as another one may be open after the choice of a picture. */
  changeDataIn(key: MailKey, block: EmailBlock, fields: PanelValues) {
    if (key === this.selectedTemplateKey) {
      this.changeData(block, fields);
      return;
    }
    // Writes just the entry of that other mail. The top-level key, subject and blocks describe the
    // open one and must stay as they are.
    const [mail, { mails }] = [this.templateOf(key), this];
    // Matches by id and merges into the block as it is now, so edits made while the picture was
    // being chosen survive. If the block is gone by then, the list keeps its content.
    const blocks = mail.blocks.map((one) => (one.id === block.id ? withData(one, fields) : one));
    this.parent.emailData = { ...mails, templates: { ...mails.templates, [key]: { ...mail, blocks } } };
  }

  toggleBlockWidth({ id }: EmailBlock, width: string) {
    this.#changeBlock(id, (block) => ({ ...block, width }));
  }

  addBlock(type: EmailBlockType) {
    const block = newEmailBlock(type, {}, this.emailBlocks);
    this.change({ blocks: [...this.emailBlocks, block] });
    this.selectBlock(block);
    return block.id;
  }

  /** Whether the block can be deleted. A mail is of no use without its details and the way in. */
  canDelete = (block: EmailBlock) =>
    block.type !== "event-details" &&
    !(block.type === "button" && (block.data.isLocked || block.data.url === "{join_link}"));

  deleteBlock(block: EmailBlock) {
    if (!this.canDelete(block)) return;
    this.change({ blocks: this.emailBlocks.filter(({ id }) => id !== block.id) });
    if (block.id === this.selectedBlockId) this.selectGlobalSettings("design");
  }

  dropBlock(from: number, to: number) {
    if (from === to) return;
    const blocks = [...this.emailBlocks];
    // The inner splice runs first, so "to" is a position in the list without the moved block. With
    // A, B, C and a move from 0 to 2, A is taken out, leaving B, C, and goes in at 2: B, C, A.
    blocks.splice(to, 0, ...blocks.splice(from, 1));
    this.change({ blocks });
  }

  selectBlock({ id }: EmailBlock) {
    if (this.previewMode) return;
    this.history.endStep();
    this.selectedBlockId = id;
    this.activeRightTab = "properties";
  }

  /** Opens the panel for the whole mail, with its subject. */
  selectGlobalSettings(tab: "design" | "properties" = "properties") {
    if (this.previewMode) return;
    this.history.endStep();
    this.selectedBlockId = null;
    this.activeRightTab = tab;
  }

  togglePreviewMode() {
    this.previewMode = !this.previewMode;
    this.selectedBlockId = null;
  }

  undo() {
    // The history gets the current template in exchange for the earlier one.
    this.#store(this.history.undo(this.template));
  }
  redo() {
    this.#store(this.history.redo(this.template));
  }

  #changeBlock(id: string, change: (block: EmailBlock) => EmailBlock, name: string | null = null) {
    // Blocks with another id keep their reference, so their previews need no new markup.
    this.change({ blocks: this.emailBlocks.map((block) => (block.id === id ? change(block) : block)) }, name);
  }

  /**
   * Repeats the open mail's key, subject and blocks beside the templates. These copies have to be
   * written together with the entry, or the two would disagree.
   */
  #store(template: EmailTemplate) {
    const [key, { mails }] = [this.selectedTemplateKey, this];
    this.parent.emailData = {
      ...mails,
      templates: { ...mails.templates, [key]: template },
      templateKey: key,
      subject: template.subject,
      blocks: template.blocks,
    };
  }
}

/**
 * New fields win over old ones, and a null is kept as a value. The cast is needed because
 * TypeScript can't tell that the merged data still fits the block's type.
 */
const withData = (block: EmailBlock, fields: PanelValues) =>
  ({ ...block, data: { ...block.data, ...fields } }) as EmailBlock;
