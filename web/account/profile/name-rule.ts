import type { ValidatorFn } from "@angular/forms";

/** Letters of any script with their marks, and what stands between them in names: "Anne-Marie", "O’Brien", "R. Kumar". */
const name = /^(?=.*\p{L})[\p{L}\p{M}\s.'’\u200c\u200d-]+$/u;

/** A name that wasn't changed is right as it stands. */
export const isName =
  (stored: () => string): ValidatorFn =>
  ({ value }) =>
    !value || value === stored() || name.test(value as string) ? null : { name: true };
