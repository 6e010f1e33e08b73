import type { ValidatorFn } from "@angular/forms";

/** Letters of any script with their marks, and the signs between them in names: "Anne-Marie", "O’Brien", "R. Kumar". */
const name = /^(?=.*\p{L})[\p{L}\p{M}\s.'’\u200c\u200d-]+$/u;

/** Accepts names. One that wasn't changed is always right. */
export const isName =
  (stored: () => string): ValidatorFn =>
  ({ value }) =>
    !value || value === stored() || name.test(value as string) ? null : { name: true };
