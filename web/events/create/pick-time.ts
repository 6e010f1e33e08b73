import { computed, Directive, effect, ElementRef, inject, input, output, signal } from "@angular/core";
import { MAT_FORM_FIELD } from "@angular/material/form-field";
import type { MatTimepicker, MatTimepickerConnectedInput } from "@angular/material/timepicker";
import { dateAt } from "./time-text.ts";

/** Lets a text field also be filled from a list of times. */
@Directive({ selector: "input[pickTime]" })
export class PickTime implements MatTimepickerConnectedInput<Date> {
  readonly pickTime = input.required<MatTimepicker<Date>>();
  /** "HH:mm". */
  readonly time = input<string | null>(null);
  readonly picked = output<Date>();

  readonly #input = inject<ElementRef<HTMLInputElement>>(ElementRef);
  readonly #field = inject(MAT_FORM_FIELD);

  /** The field's time or, where the list lacks it, the one before it, so that the list opens there. */
  readonly value = computed(() => {
    const time = dateAt(this.time() ?? "");
    const step = (this.pickTime().interval() ?? 60) / 60;
    time.setMinutes(time.getMinutes() - (time.getMinutes() % step));
    return time;
  });
  readonly min = signal(dateAt("00:00"));
  readonly max = signal(dateAt("23:59"));
  readonly disabled = signal(false);

  constructor() {
    effect(() => this.pickTime().registerInput(this));
  }

  focus() {
    this.#input.nativeElement.focus();
  }

  getOverlayOrigin = () => this.#field.getConnectedOverlayOrigin();
  getLabelId = () => this.#field.getLabelId();

  timepickerValueAssigned(value: Date | null) {
    if (value) this.picked.emit(value);
  }
}
