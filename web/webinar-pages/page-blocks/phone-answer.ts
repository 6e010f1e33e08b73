/*
 * Joins a country code and a typed number into one string, and takes such a string apart again
 * when the form is shown with an earlier answer. The number field registers with the surrounding
 * NgForm, so its pattern and required checks count for the whole form, while the country select
 * stands alone and adds nothing to it. Both controls call tell() on a change, which emits the
 * joined answer.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, type OnInit, Output } from "@angular/core";
import { ControlContainer, FormsModule, NgForm } from "@angular/forms";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { countries, countryOfUser } from "../../core/phone-numbers.ts";
import { inOurDigits } from "../../core/typed-digits.ts";

/** A telephone number with its country, such as "+46 70 174 06 05". A wrong one keeps its form from being sent. */
@Component({
  selector: "phone-answer",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatFormFieldModule, MatInput],
  viewProviders: [{ provide: ControlContainer, useExisting: NgForm }],
  styles: `
    :host {
      display: grid;
      grid-template-columns: 112px 1fr;
      gap: 8px;
    }
  `,
  template: `
    <mat-form-field>
      <select
        matNativeControl
        aria-label="Country code"
        [ngModelOptions]="{ standalone: true }"
        [(ngModel)]="country"
        (ngModelChange)="tell()"
      >
        @for (one of countries; track one.region) {
          <option [ngValue]="one">{{ one === country ? one.code : one.name + " " + one.code }}</option>
        }
      </select>
    </mat-form-field>
    <mat-form-field>
      <input
        #field="ngModel"
        matInput
        type="tel"
        autocomplete="tel-national"
        [name]="name"
        [pattern]="number"
        [attr.aria-label]="label"
        [placeholder]="placeholder"
        [required]="isRequired"
        [ngModel]="typed"
        (ngModelChange)="typed = inOurDigits($event); tell()"
      />
      <mat-error>{{
        field.errors?.["required"] ? "Please answer this" : "Use digits only, such as 555 0123"
      }}</mat-error>
    </mat-form-field>
  `,
})
export class PhoneAnswer implements OnInit {
  readonly countries = countries;
  /**
   * The pattern's \d knows just 0 to 9, so digits of other scripts pass once the converted text
   * has gone back into the field through [ngModel].
   */
  readonly inOurDigits = inOurDigits;
  /** 7 to 15 digits, and the signs that people write between them. */
  readonly number = /^\s*\+?([-\s()./]*\d){7,15}\s*$/;
  country = countryOfUser();
  typed = "";
  /** The answer's name in its form. */
  @Input() name = "";
  @Input() label = "";
  @Input() placeholder = "";
  @Input() isRequired = false;
  /** The answer given before. */
  @Input() answer: unknown = "";
  @Output() readonly answered = new EventEmitter<string>();

  ngOnInit() {
    const [, code, number] = /^(\+\d+) (.+)$/.exec(String(this.answer)) ?? [];
    // The user's own country comes first, so that it wins where several share a code, such as +1.
    // If no country has the code, the whole answer goes into the field.
    const country = [this.country, ...countries].find((one) => one.code === code);
    if (country) this.country = country;
    this.typed = (country && number) ?? String(this.answer);
  }

  tell() {
    const number = this.typed.trim();
    // An empty number stays empty, so a country alone doesn't count as an answer. A number with
    // its own plus sign is passed on without the chosen code.
    this.answered.emit(!number || number.startsWith("+") ? number : `${this.country.code} ${number}`);
  }
}
