import type { MatDialog, MatDialogConfig } from "@angular/material/dialog";
import { type ConfirmData, ConfirmDialog, type ConfirmResult } from "./confirm.ts";
import { openQuestion } from "./open-dialog.ts";
import { saysYes } from "./says-yes.ts";

/** Opens a question or notice in words of its own. */
export const openConfirm = (dialog: MatDialog, data: ConfirmData, config?: MatDialogConfig<ConfirmData>) =>
  openQuestion<ConfirmDialog, ConfirmData, ConfirmResult>(dialog, ConfirmDialog, data, config);

/** A question in words of its own. */
export const asks = (dialog: MatDialog, data: ConfirmData) => saysYes(dialog, ConfirmDialog, data);
