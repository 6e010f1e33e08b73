/*
 * Shows a time as text in which one digit is selected at a time, with a fold-out of columns that
 * step each part up or down. Key presses go through typed and column buttons through stepped, and
 * both end in #set, which keeps the new time and emits it. The field is never edited by the
 * browser's own typing, so the text keeps its HH:mm:ss shape. Focus opens the columns; Enter,
 * Escape or a click elsewhere closes them.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../core/look/named.ts";
import { inOurDigits } from "../../core/typed-digits.ts";
import { partsOf, stepped, timeOf, typed } from "./time-digits.ts";

/** A moment of a video as hours, minutes and seconds. Digits are typed over, or changed in columns. */
@Component({
  selector: "time-picker",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  template: `
    <input
      #field
      inputmode="numeric"
      autocomplete="off"
      placeholder="HH:mm:ss"
      [attr.aria-label]="label"
      [value]="time || ''"
      [disabled]="disabled"
      (focus)="showpicker()"
      (click)="select(field, field.selectionStart ?? 0)"
      (keydown)="onKeyDown($event, field)"
    />
    <button
      matIconButton
      type="button"
      class="vimo-small"
      [named]="picker ? 'Close the time' : 'Choose the time'"
      [disabled]="disabled"
      (click)="togglepicker()"
    >
      <mat-icon>{{ picker ? "keyboard_arrow_up" : "schedule" }}</mat-icon>
    </button>
    @if (picker) {
      <div class="columns">
        @for (column of columns; track column) {
          <div role="group" [attr.aria-label]="column">
            <button matIconButton type="button" class="vimo-small" [named]="'More ' + column" (click)="step($index, 1)">
              <mat-icon>keyboard_arrow_up</mat-icon>
            </button>
            <b>{{ parts[$index] }}</b>
            <button
              matIconButton
              type="button"
              class="vimo-small"
              [named]="'Less ' + column"
              (click)="step($index, -1)"
            >
              <mat-icon>keyboard_arrow_down</mat-icon>
            </button>
            <span class="muted">{{ column }}</span>
          </div>
        }
      </div>
    }
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      align-items: center;
      height: 40px;
      border-radius: var(--mat-sys-corner-small);
      box-shadow: inset 0 0 0 1px var(--mat-sys-outline);
    }
    input {
      flex: 1;
      min-width: 0;
      height: 100%;
      padding-left: var(--vimo-space-3);
      border: 0;
      border-radius: inherit;
      background: none;
      color: inherit;
      font: var(--mat-sys-body-medium);
      font-variant-numeric: tabular-nums;
    }
    .columns {
      position: absolute;
      z-index: 2;
      bottom: 44px;
      right: 0;
      display: flex;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-2);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface-container-high);
      box-shadow: var(--mat-sys-level3);
    }
    .columns div {
      display: grid;
      justify-items: center;
      font-variant-numeric: tabular-nums;
    }
    .columns span {
      font: var(--mat-sys-label-small);
    }
  `,
  host: { "(document:click)": "clickout($event)", "(keydown.escape)": "hidepicker()" },
})
export class TimePicker {
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The order matters: the template passes a column's index to step and parts, where 0 is the
   * hour, 1 the minute and 2 the second.
   */
  readonly columns = ["Hour", "Min", "Sec"];
  /** Empty while nothing is chosen. */
  @Input() time: string | null = "";
  @Input({ required: true }) label = "";
  @Input() disabled = false;
  @Output() readonly valueChange = new EventEmitter<string>();
  /**
   * Whether the columns are open.
   */
  picker = false;

  get parts() {
    // An empty time gives three zero parts, so the columns show numbers before anything is chosen.
    return timeOf(partsOf(this.time ?? "")).split(":");
  }

  step(index: number, by: 1 | -1) {
    // Parts don't carry over: one minute more than 00:59:00 is 00:00:00, and one less than
    // 00:00:00 leaves it as it is. The value is emitted even then.
    this.#set(stepped(this.time ?? "", index, by));
  }

  /** Types over digits, so that the text never gets shorter. */
  onKeyDown(event: KeyboardEvent, field: HTMLInputElement) {
    const key = inOurDigits(event.key);
    // Shortcuts and Tab keep their usual effect in the browser. For the other keys it is prevented
    // below, so letters, Backspace and Delete do nothing.
    if (event.ctrlKey || event.metaKey || event.altKey || key === "Tab" || key === "Escape") return;
    event.preventDefault();
    const caret = field.selectionStart ?? 0;
    // The arrows step over a colon: from 3 in 12:34:56 left goes to 1, and from 1 right goes to 3.
    if (key === "Enter") this.hidepicker();
    else if (key === "ArrowLeft") this.select(field, caret - (field.value[caret - 1] === ":" ? 2 : 1));
    else if (key === "ArrowRight") this.select(field, caret + (field.value[caret + 1] === ":" ? 2 : 1));
    else if (/^\d$/.test(key)) {
      const next = typed(this.time ?? "", caret, key);
      // The field gets the text at once, because the binding updates it later and select needs the
      // new length and colons now. In an empty field the caret could otherwise not move past 0.
      if (next) this.#set((field.value = next.text));
      // A refused digit leaves the caret where it was.
      this.select(field, next?.caret ?? caret);
    }
  }

  /** Selects a digit, which the next one replaces. */
  select(field: HTMLInputElement, caret: number) {
    // At the end of the text, position 8, nothing is selected, and a digit typed there is refused
    // by typed.
    const at = Math.min(Math.max(0, caret), field.value.length);
    // A click just before a colon selects the digit to its left, so position 2 becomes 1.
    const place = field.value[at] === ":" ? at - 1 : at;
    field.setSelectionRange(place, place + 1);
  }

  showpicker() {
    this.picker = true;
  }

  hidepicker() {
    this.picker = false;
  }

  togglepicker() {
    this.picker = !this.picker;
  }

  clickout({ target }: Event) {
    // Clicks on the field, the button and the columns also reach the document, and must not close
    // the columns.
    if (!this.#host.contains(target as Node)) this.hidepicker();
  }

  #set(time: string) {
    // Kept here as well as emitted, so that the next key or step builds on it without waiting for
    // the parent to pass it back.
    this.time = time;
    this.valueChange.emit(time);
  }
}
