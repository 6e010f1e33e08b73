/*
 * Edits one question in a dialog and closes with the result. The injected question, laid over
 * defaults, is copied into a field that the form changes in place, so cancelling leaves the
 * caller's object as it was. Choices are edited as one text, which choicesText writes on opening
 * and choicesIn reads on saving. The rules for system questions are applied at both ends: first so
 * that the locked inputs show, then on what is handed back.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import { fieldTypes, type RegistrationFormField } from "../../../protocol/webinar/registration-page.ts";

/**
 * The satisfies clause makes the compiler ask for a name for each of the fieldTypes, while the
 * looser declared type lets other strings be looked up and give undefined.
 */
export const typeNames: Partial<Record<string, string>> = {
  text: "Short text",
  email: "Email",
  number: "Number",
  tel: "Phone",
  textarea: "Long text",
  date: "Date",
  select: "Dropdown",
  checkbox: "Checkboxes",
  radio: "One of several",
} satisfies Record<(typeof fieldTypes)[number], string>;

const choiceTypes = ["select", "checkbox", "radio"];

/** The choices in a text: one a line, or parted by commas, also where lines end with one. */
export function choicesIn(text: string) {
  // Trimming first drops line breaks at the end. "a, b\n" is therefore a single line and is split
  // at its comma, not taken for a list by line.
  const lines = text.trim().split("\n");
  // Several lines with no comma at their ends mean that commas belong to the choices: "Thursday,
  // early\nFriday, late" stays two. In "Designer,\nEngineer,\nManager" the first line ends with a
  // comma, so the text is split at commas and breaks alike and gives three.
  const isByLine = lines.length > 1 && !lines.some((line) => line.trim().endsWith(","));
  // A blank piece becomes an empty array, which flatMap drops, so "," gives no choices. Duplicates
  // stay.
  return (isByLine ? lines : text.split(/[,\n]/)).flatMap((choice) => choice.trim() || []);
}
export const choicesText = (choices: readonly string[]) =>
  choices.join(choices.some((choice) => choice.includes(",")) ? "\n" : ", ");

/** Keeps the field for the address as it is, as nobody can register without it. */
function enforceSystemFieldRules(field: RegistrationFormField): RegistrationFormField {
  // One of these signs is enough. The label is compared without outer spaces or capitals, so "
  // Email Address " counts too.
  const isForAddress =
    field.label.trim().toLowerCase() === "email address" ||
    field.type === "email" ||
    field.readonlyRequired ||
    field.readonlyType;
  // A question that isn't a system one is returned untouched even if its type is email, so a
  // host's own email question can stay optional.
  if (!field.isSystem || !isForAddress) return field;
  return { ...field, type: "email", required: true, readonlyRequired: true, readonlyType: true };
}

/** A question of the registration form, new or stored. Closes with it when it is saved. */
@Component({
  selector: "form-field-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    MatButton,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSlideToggle,
  ],
  styles: `
    mat-dialog-content {
      display: grid;
      gap: 16px;
    }
  `,
  template: `
    <form (ngSubmit)="saveField()">
      <h2 mat-dialog-title>{{ isNew ? "Add a question" : "Edit question" }}</h2>
      <mat-dialog-content>
        <mat-form-field>
          <mat-label>Field Label *</mat-label>
          <input matInput name="label" maxlength="200" autocomplete="off" [(ngModel)]="field.label" />
        </mat-form-field>
        <mat-form-field>
          <mat-label>Kind of answer</mat-label>
          <select
            matNativeControl
            name="type"
            [disabled]="!!field.readonlyType || !!field.isSystem"
            [(ngModel)]="field.type"
          >
            @for (type of types; track type) {
              <option [value]="type">{{ typeNames[type] }}</option>
            }
          </select>
        </mat-form-field>
        @if (isChoice) {
          <mat-form-field>
            <mat-label>Options (comma separated)</mat-label>
            <textarea
              matInput
              name="options"
              rows="3"
              placeholder="Designer, Engineer, Manager"
              [(ngModel)]="optionsText"
            ></textarea>
            <mat-hint>Options with a comma in them: one a line</mat-hint>
          </mat-form-field>
        }
        @if (!["checkbox", "radio", "date"].includes(field.type)) {
          <mat-form-field>
            <mat-label>Placeholder</mat-label>
            <input matInput name="placeholder" maxlength="200" autocomplete="off" [(ngModel)]="field.placeholder" />
          </mat-form-field>
        }
        <mat-slide-toggle name="required" [disabled]="!!field.readonlyRequired" [(ngModel)]="field.required"
          >An answer is needed</mat-slide-toggle
        >
        @if (field.type === "text") {
          <mat-slide-toggle name="isName" [(ngModel)]="field.isName"
            >Use this answer as the person's name</mat-slide-toggle
          >
        }
        @if (field.type === "date") {
          <mat-slide-toggle name="past" [(ngModel)]="field.allowPastDates">Allow Past Dates?</mat-slide-toggle>
        }
        @if (problem) {
          <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
        }
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton type="button" mat-dialog-close>Cancel</button>
        <button matButton="filled">Save</button>
      </mat-dialog-actions>
    </form>
    <button matIconButton mat-dialog-close aria-label="Discard changes and close"><mat-icon>close</mat-icon></button>
  `,
})
export class FormFieldDialog {
  readonly #dialog = inject<MatDialogRef<FormFieldDialog, RegistrationFormField>>(MatDialogRef);
  /**
   * Undefined stands for a new question.
   */
  readonly #known = inject<RegistrationFormField | undefined>(MAT_DIALOG_DATA);
  readonly types = fieldTypes;
  readonly typeNames = typeNames;
  readonly isNew = !this.#known;
  /**
   * The stored values come after the defaults and win over them. A new question thus starts as an
   * optional short text.
   */
  readonly field = enforceSystemFieldRules({
    type: "text",
    label: "",
    placeholder: "",
    required: false,
    isName: false,
    ...this.#known,
  });
  optionsText = choicesText(this.field.options ?? []);
  problem = "";

  /**
   * Worked out on each reading, as the type can change while the dialog is open and the options
   * then have to appear or go.
   */
  get isChoice() {
    return choiceTypes.includes(this.field.type);
  }

  saveField() {
    const options = choicesIn(this.optionsText);
    const label = this.field.label.trim();
    // A missing label is reported before missing options, so one message shows at a time. An empty
    // string means that all is well, and also clears the message of an earlier attempt.
    this.problem = !label
      ? "Field Label is mandatory."
      : this.isChoice && !options.length
        ? "Write at least one option"
        : "";
    if (this.problem) return;
    // The rules run again because the label may have changed: a system question renamed to "Email
    // address" here becomes a required email question only now. Options are written just for types
    // that offer choices.
    this.#dialog.close(enforceSystemFieldRules({ ...this.field, label, ...(this.isChoice && { options }) }));
  }
}
