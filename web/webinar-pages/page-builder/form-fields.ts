/*
 * Lists the questions of one form block and lets a host add, edit, delete and reorder them. The
 * questions are read from the block each time, and a change builds a new array instead of altering
 * the old one. That array goes through #set to the PageEditor under the block's id, after which
 * grew is emitted, also when a question was deleted or moved.
 */
import { type CdkDragDrop, CdkDrag, CdkDropList } from "@angular/cdk/drag-drop";
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { BlockOf, RegistrationFormField } from "../../../protocol/webinar/registration-page.ts";
import { nameFieldsOf } from "../../../protocol/webinar/registration-rules.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { Named } from "../../core/look/named.ts";
import { OrderHandle } from "../../core/look/order-handle.ts";
import { FormFieldDialog, typeNames } from "./form-field-dialog.ts";
import { PageEditor } from "./page-editor.ts";

/** The questions of the registration form. */
@Component({
  selector: "form-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkDrag, CdkDropList, MatButton, MatIcon, MatIconButton, Named, OrderHandle],
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 8px;
    }
    li {
      display: flex;
      align-items: center;
      gap: 4px;
      min-height: 48px;
      background: var(--mat-sys-surface);
    }
    small {
      display: block;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
  template: `
    <b>Questions</b>
    <ul
      cdkDropList
      cdkDropListLockAxis="y"
      [cdkDropListAutoScrollStep]="12"
      title="Drag to reorder the fields in your registration form"
      (cdkDropListDropped)="dropField($event)"
    >
      @for (field of fields; track $index) {
        <li cdkDrag>
          <order-handle [what]="field.label" />
          <span class="grow cut">
            {{ field.label }}{{ field.required ? " *" : "" }}<small>{{ nameOf(field) }}</small>
          </span>
          <button matIconButton class="vimo-small" [named]="'Edit ' + field.label" (click)="openFieldDialog($index)">
            <mat-icon>edit</mat-icon>
          </button>
          @if (!field.isSystem) {
            <button matIconButton class="vimo-small" [named]="'Delete ' + field.label" (click)="deleteField($index)">
              <mat-icon>delete</mat-icon>
            </button>
          }
        </li>
      }
    </ul>
    <button matButton="tonal" class="vimo-small" (click)="openFieldDialog(fields.length)">
      <mat-icon>add</mat-icon>Add Field
    </button>
  `,
})
export class FormFields {
  readonly #editor = inject(PageEditor);
  readonly #dialog = inject(MatDialog);
  @Input({ required: true }) block!: BlockOf<"form">;
  @Output() readonly grew = new EventEmitter<void>();

  /**
   * A form without a list counts as empty, so the callers need no check of their own.
   */
  get fields() {
    return this.block.data.fields ?? [];
  }

  /**
   * A stored type that has no name is shown as it is.
   */
  nameOf = ({ type }: RegistrationFormField) => typeNames[type] ?? type;

  /** Opens a question, or a new one at the end. From now on the form says which answers are the name. */
  openFieldDialog(at: number) {
    // The names have to be found before the copies are made: includes compares by identity, so it
    // must meet the same objects that nameFieldsOf was given.
    const names = nameFieldsOf(this.fields);
    const fields = this.fields.map((field): RegistrationFormField => ({ ...field, isName: names.includes(field) }));
    // The add button passes the length of the list as the index. That entry is undefined, which
    // the dialog takes for a new question.
    const dialog = openDialog<unknown, RegistrationFormField | undefined, RegistrationFormField>(
      this.#dialog,
      FormFieldDialog,
      { data: fields[at] },
    );
    // Cancelling gives undefined and changes nothing, so the isName marks set above are dropped
    // too. Of three questions, index 1 replaces the second, while index 3 has nothing to remove
    // and appends a fourth.
    dialog.afterClosed().subscribe((field) => {
      if (field) this.#set(fields.toSpliced(at, 1, field));
    });
  }

  /**
   * The template offers this only for questions that aren't system ones. Another caller would have
   * to check that itself.
   */
  deleteField(at: number) {
    this.#set(this.fields.toSpliced(at, 1));
  }

  /**
   * The drop list counts currentIndex as if the moved item were already taken out, so removal
   * comes first. Moving 0 to 2 in A, B, C gives B, C and then B, C, A. A drop in the old place
   * stops early, so that no change is recorded.
   */
  dropField({ previousIndex, currentIndex }: CdkDragDrop<unknown>) {
    const moved = this.fields[previousIndex];
    if (!moved || previousIndex === currentIndex) return;
    this.#set(this.fields.toSpliced(previousIndex, 1).toSpliced(currentIndex, 0, moved));
  }

  #set(fields: RegistrationFormField[]) {
    this.#editor.changeData(this.block.id, { fields });
    this.grew.emit();
  }
}
