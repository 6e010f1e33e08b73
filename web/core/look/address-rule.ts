/*
 * Lets an input check itself for one email address, with a directive that hands its control to the
 * plain function. Null and empty values pass, so being required needs a validator of its own.
 */
import { booleanAttribute, Directive, forwardRef, Input } from "@angular/core";
import { type AbstractControl, NG_VALIDATORS, type Validator } from "@angular/forms";
import { isAddress } from "../../../protocol/email-address.ts";

/** Checks a field for one email address by the platform's own rule. */
export const addressRule = ({ value }: AbstractControl<string | null>) =>
  !value || isAddress(value.trim()) ? null : { email: true };

@Directive({
  selector: "input[address]",
  providers: [{ provide: NG_VALIDATORS, useExisting: forwardRef(() => AddressRule), multi: true }],
})
export class AddressRule implements Validator {
  @Input({ transform: booleanAttribute }) address = true;

  validate(control: AbstractControl<string | null>) {
    // Null means valid, so `[address]="false"` accepts whatever is typed.
    return this.address ? addressRule(control) : null;
  }
}
