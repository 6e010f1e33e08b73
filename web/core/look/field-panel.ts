/*
 * Turns a table of field descriptions into form controls and reports what people do with them. The
 * parent passes `fields` and `values`; the template picks a control by `kind`, fills it through
 * `valueOf`, and sends each edit through `tell` as `changed`. The panel never writes to `values`,
 * so the parent has to put a change into its record and pass that back. Typed fields, sliders and
 * colours also emit `left` when an edit ends, while switches, segments and choices emit `changed`
 * alone.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import { MatTooltip } from "@angular/material/tooltip";

/**
 * One entry of a choice or of segments. Only segments draw the `icon`; a choice is a native list
 * and shows the `text`.
 */
interface Option {
  /**
   * What the record holds and `changed` carries. The template tracks options by it, so it has to
   * differ within a field.
   */
  value: string;
  text: string;
  /** An icon in place of the text, which then becomes its name. */
  icon?: string;
}

/** A property that people can set, and how. */
export type PanelField = {
  /** The property's name in the record. */
  key: string;
  /**
   * For sliders and segments this is also the `aria-label`, as their visible label is hidden from
   * screen readers.
   */
  label: string;
  /** A tooltip. */
  hint?: string;
  /** Whether it takes half the width, so that two stand side by side. */
  isHalf?: boolean;
  /** What shows and counts while nothing is set. */
  unset?: string | number | boolean;
} & (
  | { kind: "text" | "moment"; placeholder?: string; longest?: number }
  | { kind: "area"; rows: number; placeholder?: string; longest?: number }
  | { kind: "number"; least?: number; most?: number; step?: number; unit?: string }
  | { kind: "slider"; least: number; most: number; step?: number; unit?: string }
  | { kind: "colour" | "switch" }
  /** One of many options in a list, or of a few side by side. */
  | { kind: "choice" | "segments"; options: readonly Option[] }
);

/** A field's options, by their values. */
export const options = (texts: Readonly<Record<string, string>>) =>
  Object.entries(texts).map(([value, text]) => ({ value, text }));

/** Where the words of a text stand. */
export const alignment = (label: string, hint = ""): PanelField => ({
  kind: "segments",
  key: "align",
  label,
  hint,
  unset: "left",
  options: [
    { value: "left", text: "Left", icon: "format_align_left" },
    { value: "center", text: "Center", icon: "format_align_center" },
    { value: "right", text: "Right", icon: "format_align_right" },
  ],
});

/**
 * The parent's record, by the `key` of each field. Nothing checks that a value suits the field's
 * kind, and keys without a field are ignored.
 */
export type PanelValues = Readonly<Record<string, unknown>>;
/**
 * One edit, for the parent to merge into its record. Sliders and number fields give a number,
 * switches a boolean, the other kinds a string, also for a date and time.
 */
export interface PanelChange {
  key: string;
  value: string | number | boolean;
}

/** The properties of what is selected in an editor, from a table of fields. It only tells of changes. */
@Component({
  selector: "field-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    MatButtonToggleModule,
    MatFormFieldModule,
    MatIcon,
    MatInput,
    MatSlider,
    MatSliderThumb,
    MatSlideToggle,
    MatTooltip,
  ],
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      align-items: end;
      gap: 14px 12px;
    }
    .field {
      grid-column: span 2;
      min-width: 0;
    }
    .half {
      grid-column: auto;
    }
    .label {
      display: block;
      padding-bottom: 6px;
      font: var(--mat-sys-label-medium);
    }
    .colour {
      display: flex;
      align-items: center;
      gap: 10px;
      height: var(--mat-form-field-container-height);
      padding: 0 10px;
      border: 1px solid var(--mat-sys-outline);
      border-radius: var(--mat-sys-corner-small);
      cursor: pointer;
    }
    input[type="color"] {
      flex: none;
      width: 28px;
      height: 28px;
      padding: 0;
      border: 0;
      background: none;
    }
    .slider {
      display: grid;
      grid-template-columns: auto 1fr 3em;
      align-items: center;
      gap: 8px;
      font: var(--mat-sys-label-medium);
    }
    .slider .num {
      text-align: end;
    }
    mat-slider {
      min-width: 0;
    }
    mat-button-toggle-group {
      display: flex;
    }
    mat-button-toggle {
      flex: 1;
    }
  `,
  template: `
    @for (field of fields; track field.key) {
      @let value = valueOf(field);
      <div class="field" [class.half]="field.isHalf" [matTooltip]="field.hint" matTooltipPosition="left">
        @switch (field.kind) {
          @case ("colour") {
            <label>
              <span class="label">{{ field.label }}</span>
              <span class="colour">
                <input
                  type="color"
                  [value]="value || '#000000'"
                  (input)="tell(field, $any($event.target).value)"
                  (change)="left.emit()"
                />
                <span class="num cut">{{ value || "None" }}</span>
              </span>
            </label>
          }
          @case ("switch") {
            <mat-slide-toggle [checked]="!!value" (change)="tell(field, $event.checked)">{{
              field.label
            }}</mat-slide-toggle>
          }
          @case ("slider") {
            <div class="slider">
              <span aria-hidden="true">{{ field.label }}</span>
              <mat-slider [min]="field.least" [max]="field.most" [step]="field.step ?? 1">
                <input
                  matSliderThumb
                  [attr.aria-label]="field.label"
                  [value]="$any(value)"
                  (valueChange)="tell(field, $event)"
                  (change)="left.emit()"
                />
              </mat-slider>
              <span class="num">{{ value }}{{ field.unit }}</span>
            </div>
          }
          @case ("segments") {
            <span class="label" aria-hidden="true">{{ field.label }}</span>
            <mat-button-toggle-group
              hideSingleSelectionIndicator
              [attr.aria-label]="field.label"
              [value]="value"
              (change)="tell(field, $event.value)"
            >
              @for (option of field.options; track option.value) {
                <mat-button-toggle [value]="option.value" [attr.aria-label]="option.text">
                  @if (option.icon) {
                    <mat-icon>{{ option.icon }}</mat-icon>
                  } @else {
                    {{ option.text }}
                  }
                </mat-button-toggle>
              }
            </mat-button-toggle-group>
          }
          @case ("choice") {
            <mat-form-field>
              <mat-label>{{ field.label }}</mat-label>
              <select matNativeControl [ngModel]="value" (ngModelChange)="tell(field, $event)">
                @for (option of field.options; track option.value) {
                  <option [value]="option.value">{{ option.text }}</option>
                }
              </select>
            </mat-form-field>
          }
          @case ("area") {
            <mat-form-field>
              <mat-label>{{ field.label }}</mat-label>
              <textarea
                matInput
                [rows]="field.rows"
                [placeholder]="field.placeholder ?? ''"
                [maxlength]="field.longest ?? null"
                [ngModel]="value"
                (ngModelChange)="tell(field, $event)"
                (blur)="left.emit()"
              ></textarea>
            </mat-form-field>
          }
          @case ("number") {
            <mat-form-field>
              <mat-label>{{ field.label }}</mat-label>
              <input
                matInput
                type="number"
                [min]="field.least ?? null"
                [max]="field.most ?? null"
                [step]="field.step ?? 1"
                [ngModel]="value"
                (change)="tellNumber(field, $any($event.target))"
                (blur)="left.emit()"
              />
              @if (field.unit) {
                <span matTextSuffix>{{ field.unit }}</span>
              }
            </mat-form-field>
          }
          @default {
            <mat-form-field>
              <mat-label>{{ field.label }}</mat-label>
              <input
                matInput
                autocomplete="off"
                [type]="field.kind === 'moment' ? 'datetime-local' : 'text'"
                [placeholder]="field.placeholder ?? ''"
                [maxlength]="field.longest ?? null"
                [ngModel]="value"
                (ngModelChange)="tell(field, $event)"
                (blur)="left.emit()"
              />
            </mat-form-field>
          }
        }
      </div>
    }
  `,
})
export class FieldPanel {
  /**
   * Drawn in this order, so two `isHalf` fields share a row only if they follow each other. Keys
   * have to differ, as the template tracks fields by them.
   */
  @Input({ required: true }) fields: readonly PanelField[] = [];
  /**
   * Read anew at each check of the panel, so the controls follow when the parent takes over a
   * change or goes back to an older record.
   */
  @Input({ required: true }) values: PanelValues = {};
  /**
   * Emits during an edit, too: with each letter typed and each step of a dragged slider. A parent
   * that wants one entry per edit can gather these until `left`.
   */
  @Output() readonly changed = new EventEmitter<PanelChange>();
  /** Emits when a field is left: what is typed next is a change of its own. */
  @Output() readonly left = new EventEmitter<void>();

  /**
   * Only null and undefined fall back to `unset`, so a stored 0, false or empty text stands. With
   * the field from `alignment`, an empty record gives "left"; a field without `unset` gives an
   * empty text.
   */
  valueOf = ({ key, unset }: PanelField) => (this.values[key] ?? unset ?? "") as string | number | boolean;

  /**
   * Edits of all kinds end here. The value isn't compared with the old one, so the parent can be
   * told the same value twice.
   */
  tell({ key }: PanelField, value: string | number | boolean) {
    this.changed.emit({ key, value });
  }

  /** Tells a number only once it is complete, as those on the way to it would count, too. */
  tellNumber(field: PanelField & { kind: "number" }, input: HTMLInputElement) {
    // `Number("")` is 0, which would be wrong for a field whose `unset` is 12: emptying it has to
    // bring back 12. The browser also gives an empty text for input that is no number.
    const typed = input.value === "" ? Number(field.unset ?? 0) : Number(input.value);
    // The input's `min` and `max` don't stop anyone from typing beyond them. With `least` 1 and
    // `most` 10, a typed 25 stays 25 after `Math.max` and becomes 10 by `Math.min`, while 0
    // becomes 1. A bound that is left out is infinite. The step isn't applied here.
    const value = Math.min(field.most ?? Infinity, Math.max(field.least ?? -Infinity, typed));
    // `ngModel` writes to the input only when its bound value changes. If the record holds 10 and
    // 25 is cut to 10, the binding stays the same and 25 would remain on the screen.
    input.value = String(value);
    this.tell(field, value);
  }
}
