import type { ErrorStateMatcher } from "@angular/material/core";

/** Shows a field as wrong by a rule of its own, not by the validators of its control. */
export const errorWhile = (isErrorState: () => boolean): ErrorStateMatcher => ({ isErrorState });
