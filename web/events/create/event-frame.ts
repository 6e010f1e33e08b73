import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog, MatDialogActions, MatDialogContent, MatDialogRef, MatDialogTitle } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { askBeforeReload } from "../../core/losses.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import type { EventDialogResult } from "./event-dialog-data.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { buttonNameOf, titleOf } from "./event-kinds.ts";

/**
 * What surrounds the fields of every event dialog: the ways back and out, with a question before typed text is lost,
 * and the button that stores. It stands in a `[formGroup]`, and triggers its `ngSubmit`.
 */
@Component({
  selector: "event-frame",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "draft.loader" },
  imports: [MatButton, MatDialogActions, MatDialogContent, MatDialogTitle, MatIcon, MatIconButton, MatProgressSpinner],
  templateUrl: "./event-frame.html",
  styleUrl: "./event-frame.css",
})
export class EventFrame {
  readonly draft = inject(EventDraft);
  readonly #form = inject(EventForm);
  readonly #dialog = inject(MatDialog);
  readonly #ref = inject<MatDialogRef<unknown, EventDialogResult>>(MatDialogRef);
  /** The button's words where it only leads to the next step. */
  @Input() nextStep = "";

  constructor() {
    askBeforeReload(() => this.#form.dirty);
  }

  get title() {
    return titleOf(this.draft.kind, this.draft.mode);
  }
  get buttonName() {
    return this.nextStep || buttonNameOf(this.draft.kind, this.draft.mode);
  }

  closeDialog() {
    return this.#leave("close", "discardChanges");
  }

  backToMainDia() {
    return this.#leave("back", this.draft.mode === "new" ? "goBack" : "discardChanges");
  }

  async #leave(result: EventDialogResult, name: "discardChanges" | "goBack") {
    if (this.draft.loader) return; // the browser's way back still works then
    if (!this.#form.dirty || (await saysYes(this.#dialog, DeleteConfirmationDialog, { name }))) this.#ref.close(result);
  }
}
