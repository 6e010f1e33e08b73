/*
 * Edits the presenters and the invited of the wizard's webinar, which stores them as joined text.
 * The getters split that text at each read, and each change writes a whole new list back, so there
 * is no second copy to keep in step. Typed and pasted text is sorted into new, invalid and already
 * used addresses, and files go through addressesInFile. Each outcome is told in a toast. Before
 * the webinar is left, flushPendingInputs takes what still stands in the two inputs.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { addressesIn } from "../../../protocol/email-address.ts";
import { mostPresenters } from "../../../protocol/room/audience.ts";
import { download } from "../../core/export/download.ts";
import { textOf } from "../../core/text-file.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { InvitationNotes } from "../../events/create/invitation-notes.ts";
import { sortAddresses } from "../../events/create/webinar/address-lists.ts";
import { invitedOf, presentersOf } from "../wizard/webinar-draft.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";
import { addressesInFile } from "./address-file.ts";

/**
 * Both are lists that the import reads back. The "email" head in the first one is skipped there,
 * as it is on the first line.
 */
const templates = {
  csv: { text: "email\nann@example.com\nbob@example.com\n", type: "text/csv;charset=utf-8;" },
  txt: { text: "ann@example.com\nbob@example.com\n", type: "text/plain;charset=utf-8;" },
};

/** Addresses shown at first, as more take long to draw. */
const fewChips = 60;

/** Who presents and who is invited: typed, pasted, or read from a file. */
@Component({
  selector: "people-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    InvitationNotes,
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatInput,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
  ],
  templateUrl: "./people-fields.html",
  styleUrl: "./people-fields.css",
})
export class PeopleFields {
  readonly #parent = inject(WebinarWizard);
  readonly #toast = inject(ToastService);
  readonly mostPresenters = mostPresenters;

  speakerInput = "";
  bccInput = "";
  isAllShown = false;

  get speakerEmails() {
    return presentersOf(this.#parent.webinar);
  }
  get bccList() {
    return invitedOf(this.#parent.webinar);
  }
  get shownInvited() {
    // Only the drawing is cut short; everybody in bccList stays invited.
    return this.isAllShown ? this.bccList : this.bccList.slice(0, fewChips);
  }
  get #host() {
    // In small letters, as addresses are compared with it regardless of case.
    return this.#parent.webinar.hostEmail.trim().toLowerCase();
  }

  /** Takes what was typed and not confirmed. Returns false if some of it needs a look. */
  flushPendingInputs() {
    // Invitations go first, so an address typed into both fields is invited, and the presenters'
    // field then reports it as invited already.
    this.addEmailChip();
    this.addSpeaker();
    // The adding methods empty their inputs unless nothing in them could be used, so text that
    // remains needs correcting.
    return !this.speakerInput && !this.bccInput;
  }

  addSpeaker() {
    const before = this.speakerEmails;
    // An address can't be presenter and invited at once, so each list is checked against the
    // other.
    const rules = { most: mostPresenters, own: this.#host, elsewhere: this.bccList };
    const sorted = sortAddresses(addressesIn(this.speakerInput), before, rules);
    const isAnyNew = sorted.list.length > before.length;
    if (isAnyNew) this.#parent.webinar.speakers = sorted.list.join(", ");
    if (isAnyNew || !sorted.invalid.length || sorted.hasOwn || sorted.elsewhere.length) this.speakerInput = "";
    if (sorted.left.length)
      this.#tell(`A webinar has up to ${String(mostPresenters)} presenters. Left out: `, 7000, undefined, sorted.left);
    if (sorted.invalid.length) this.#tell("Invalid presenter email(s): ", 7000, ToastKind.Danger, sorted.invalid);
    if (sorted.hasOwn) this.#tell("You are the host: you are on the stage anyway", 6000);
    if (sorted.elsewhere.length) this.#tell("Invited to watch already: ", 15_000, ToastKind.Warning, sorted.elsewhere);
  }

  removeSpeaker(address: string) {
    this.#parent.webinar.speakers = this.speakerEmails.filter((other) => other !== address).join(", ");
  }

  addEmailChip() {
    const before = this.bccList;
    // Unlike presenters, the invited have no upper limit.
    const rules = { most: Infinity, own: this.#host, elsewhere: this.speakerEmails };
    const sorted = sortAddresses(addressesIn(this.bccInput), before, rules);
    const isAnyNew = sorted.list.length > before.length;
    if (isAnyNew) this.#invite(sorted.list);
    if (isAnyNew || !sorted.invalid.length || sorted.hasOwn || sorted.elsewhere.length) this.bccInput = "";
    // Repeated addresses are mentioned only if nothing was added and nothing was invalid, as those
    // outcomes matter more.
    if (sorted.invalid.length) this.#tell("Invalid invitation email(s): ", 7000, ToastKind.Danger, sorted.invalid);
    else if (sorted.twice.length && !isAnyNew) this.#tell("Invitation email(s) already added", 5000);
    if (sorted.hasOwn) this.#tell("You cannot add the host email to the invitation list.", 6000);
    if (sorted.elsewhere.length)
      this.#tell("Cannot add to invitations, presenters already: ", 15_000, ToastKind.Warning, sorted.elsewhere);
  }

  removeEmailChip(address: string) {
    // The remaining list is written as a whole, since #invite replaces everything.
    this.#invite(this.bccList.filter((other) => other !== address));
  }

  clearAllEmails() {
    this.#invite([]);
    this.#tell("Cleared all BCC emails.", 5000);
  }

  async handleFileImport(chooser: HTMLInputElement) {
    // The file has to be taken out first, as emptying the chooser also empties its list of files.
    // Cancelling the choice leaves no file.
    const [file] = chooser.files ?? [];
    chooser.value = ""; // the same file can be chosen again
    if (!file) return;
    // The ending of the name decides, in capitals or not.
    if (!/\.(csv|txt)$/i.test(file.name)) return this.#tell("Choose a .csv or .txt file", 7000, ToastKind.Danger);
    try {
      this.processCSV(await textOf(file));
    } catch {
      this.#tell("Failed to read file.", 3000, ToastKind.Danger);
    }
  }

  processCSV(text: string) {
    const { found, wrong } = addressesInFile(text);
    const before = this.bccList;
    // Addresses in a file may be written with capitals, unlike #host.
    const others = found.filter((address) => address.toLowerCase() !== this.#host);
    // The set drops addresses that are invited already or stand in the file twice, and keeps the
    // order. With two invited and a file of three, one of them known, the list has four and two
    // were added.
    const list = [...new Set([...before, ...others])];
    const added = list.length - before.length;
    if (added) this.#invite(list);
    if (added) this.#tell(`Successfully added ${String(added)} to the invitations.`, 7000, ToastKind.Success);
    else if (others.length) this.#tell("No new emails added to the invitations: all are there already", 7000);
    else if (!found.length && !wrong.length) this.#tell("File was empty.", 5000, ToastKind.Warning);
    // Told in addition to the result above, so a file with nothing but the host's address gives
    // just this message.
    if (found.length > others.length) this.#tell("Your own address was left out: you are the host", 7000);
    if (!wrong.length) return;
    // The toast shows markup, so text from the file has to be escaped. It is cut to 60 characters
    // before that, or the cut could split an escaped character.
    const few = wrong.slice(0, 3).map(({ line, text }) => `Line ${String(line)}: ${escapeMarkup(text.slice(0, 60))}`);
    // With five wrong lines, three are shown, followed by "and 2 more."
    const rest = wrong.length > 3 ? `<br>and ${String(wrong.length - 3)} more.` : "";
    const warning = `<b>Warning: Found ${String(wrong.length)} invalid email(s).</b><br>${few.join("<br>")}${rest}`;
    this.#toast.toast(warning, ToastKind.Warning, 8000);
  }

  downloadTemplate(kind: keyof typeof templates) {
    const { text, type } = templates[kind];
    download(new Blob([text], { type }), `email_import_template.${kind}`);
  }

  /** Invites everybody by blind copy, so that nobody sees the others. */
  #invite(list: readonly string[]) {
    // The list replaces all three fields, so callers pass everybody who stays invited, not just
    // the new ones.
    Object.assign(this.#parent.webinar, { attendeeEmails: "", ccEmails: "", bccEmails: list.join(",") });
  }

  #tell(text: string, duration: number, kind: ToastKind = ToastKind.Info, addresses: readonly string[] = []) {
    // Only the addresses are escaped. The text goes in as markup, so it must not contain anything
    // typed or read from a file.
    this.#toast.toast(text + escapeMarkup(addresses.join(", ")), kind, duration);
  }
}
