/*
 * Shows the dialog it is given and sends the answer back through the dialogs service. Each new
 * dialog resets the typed name and the checkbox, so nothing carries over from the one before.
 * Confirming a name hands both to closeDialog, which resolves the promise that the asker awaits.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, inject, Input, ViewChild } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { MatFormField, MatHint, MatSuffix } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { sanitizeFileNamePart } from "../export/file-names.ts";
import { InlineSvgIconComponent } from "../text/inline-svg-icon.ts";
import { type StudioDialog, StudioDialogs } from "./studio-dialogs.ts";

/** Asks for a name, or whether something is meant. */
@Component({
  selector: "studio-dialog-box",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InlineSvgIconComponent, MatButton, MatCheckbox, MatFormField, MatHint, MatInput, MatSuffix],
  templateUrl: "./studio-dialog-box.html",
  styleUrl: "./studio-dialog-box.css",
})
export class StudioDialogBox {
  readonly dialogs = inject(StudioDialogs);
  readonly maxName = 200;
  nameValue = "";
  dontAskAgain = false;
  #dialog!: StudioDialog;

  @Input({ required: true }) set dialog(dialog: StudioDialog) {
    this.#dialog = dialog;
    this.dontAskAgain = false;
    this.nameValue = dialog.kind === "name" ? dialog.value : "";
  }
  get dialog() {
    return this.#dialog;
  }

  /** Shown as a modal, so that it keeps the focus until it closes. */
  @ViewChild("box") set box({ nativeElement: box }: ElementRef<HTMLDialogElement>) {
    // This setter can run again for the same element, which must not be opened twice.
    if (!box.open) box.showModal();
  }

  get nameEmpty() {
    return !this.nameValue.trim();
  }

  /** The name that the file will have. */
  get filePreview() {
    if (this.dialog.kind !== "name") return "";
    // When cleaning leaves nothing of the typed name, the default stands in: "Notes" with the
    // suffix ".pdf" shows "Notes.pdf".
    return (sanitizeFileNamePart(this.nameValue, this.maxName) || this.dialog.defaultValue) + this.dialog.suffix;
  }

  useDefaultName(field: HTMLInputElement) {
    if (this.dialog.kind === "name") this.nameValue = this.dialog.defaultValue;
    field.focus();
  }

  confirmName() {
    // A blank name leaves the dialog open. closeDialog would turn it into the default name.
    if (!this.nameEmpty) this.dialogs.closeDialog(this.nameValue, this.dontAskAgain);
  }
}
