import type { ErrorStateMatcher } from "@angular/material/core";

/** Shows a field as wrong by this rule, and not by its control's validators. */
export const errorWhile = (isErrorState: () => boolean): ErrorStateMatcher => ({ isErrorState });
