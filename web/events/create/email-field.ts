/*
 * Shows a list of addresses that belongs to the parent and reports what the user wants changed.
 * Typed and pasted text leaves through one output and the position of a removed chip through
 * another; the list itself is never altered here, so a chip appears or goes only when the parent
 * changes its list. The control holds just the text being typed, and its dirty state also stands
 * for changes to the chips.
 */
import { COMMA, ENTER, FF_SEMICOLON, SEMICOLON } from "@angular/cdk/keycodes";
import { ChangeDetectionStrategy, Component, input, output } from "@angular/core";
import { type FormControl, ReactiveFormsModule } from "@angular/forms";
import { MatChipsModule } from "@angular/material/chips";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { addressesIn } from "../../../protocol/email-address.ts";
import type { EmailChip } from "./email-chips.ts";
import { FieldError } from "./field-error.ts";

/** A list of addresses as chips. New ones are typed or pasted at the end. */
@Component({
  selector: "email-field",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FieldError, MatChipsModule, MatFormFieldModule, MatIcon, ReactiveFormsModule],
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <mat-chip-grid #grid [attr.aria-label]="label()">
        @for (chip of chips(); track $index) {
          <mat-chip-row [class.malformed]="!chip.bool" (removed)="remove($index)">
            {{ chip.value }}
            <button matChipRemove type="button" [attr.aria-label]="'Remove ' + chip.value">
              <mat-icon>close</mat-icon>
            </button>
          </mat-chip-row>
        }
        <input
          inputmode="email"
          autocomplete="off"
          [attr.aria-label]="label()"
          [placeholder]="chips().length ? '' : 'Enter Email addresses'"
          [formControl]="control()"
          [matChipInputFor]="grid"
          [matChipInputSeparatorKeyCodes]="separatorKeysCodes"
          matChipInputAddOnBlur
          (matChipInputTokenEnd)="enter($event.value)"
          (paste)="paste($event)"
        />
      </mat-chip-grid>
      @if (hint()) {
        <mat-hint>{{ hint() }}</mat-hint>
      }
    </mat-form-field>
    <field-error [text]="error()" />
  `,
  styles: `
    mat-chip-grid {
      /* A finger reaches the cross of a chip also below it: that is nothing to scroll to. */
      margin-bottom: -6px;
      padding-bottom: 6px;
      max-height: 200px;
      overflow-y: auto;
    }
    .malformed {
      --mat-chip-elevated-container-color: var(--mat-sys-error-container);
      --mat-chip-label-text-color: var(--mat-sys-on-error-container);
      --mat-chip-with-trailing-icon-trailing-icon-color: var(--mat-sys-on-error-container);
    }
  `,
})
export class EmailField {
  readonly label = input.required<string>();
  readonly hint = input("");
  /**
   * Rows are tracked by position, which is also what a removal reports. A chip whose flag is false
   * is coloured as an error.
   */
  readonly chips = input.required<readonly EmailChip[]>();
  /** The address that is being typed. */
  readonly control = input.required<FormControl<string | null>>();
  readonly error = input("");
  /**
   * Carries raw text when typed, possibly with several addresses, but a single address per event
   * when pasted. The receiver has to split it and drop duplicates.
   */
  readonly entered = output<string>();
  readonly removed = output<number>();

  /**
   * Firefox reports another key code for the semicolon, hence two of them. The space is left out,
   * so that a name can be typed before its address.
   */
  readonly separatorKeysCodes = [ENTER, COMMA, SEMICOLON, FF_SEMICOLON];

  enter(text: string) {
    // Leaving the field also ends an entry, so blank text arrives here often and must not be
    // reported.
    if (!text.trim()) return;
    this.entered.emit(text);
    // Emitting is synchronous, so listeners have had the text before it is cleared.
    this.control().setValue("");
  }

  remove(index: number) {
    this.removed.emit(index);
    // Removing a chip does not touch the input, so the control would otherwise stay pristine
    // although the list has changed.
    this.control().markAsDirty();
  }

  /** Adds the addresses in any copied text. What is being typed stays. */
  paste(event: ClipboardEvent) {
    // The browser's own insertion is stopped in each case, so pasted text never mixes with what is
    // being typed.
    event.preventDefault();
    const words = addressesIn(event.clipboardData?.getData("text/plain") ?? "");
    // A word such as "ann@x" passes although it is malformed, while a bare "Ann" is dropped.
    const addresses = words.filter((word) => word.includes("@")); // malformed ones are marked, and not lost
    for (const address of addresses) this.entered.emit(address);
    // Nothing was typed into the input, so the change has to be marked by hand, and only if there
    // was one.
    if (addresses.length) this.control().markAsDirty();
  }
}
