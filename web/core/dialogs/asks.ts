import type { MatDialog, MatDialogConfig } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { type ConfirmData, ConfirmDialog, type ConfirmResult } from "./confirm.ts";
import { openQuestion } from "./open-dialog.ts";

/** Opens a question or notice in words of its own. */
export const openConfirm = (dialog: MatDialog, data: ConfirmData, config?: MatDialogConfig<ConfirmData>) =>
  openQuestion<ConfirmDialog, ConfirmData, ConfirmResult>(dialog, ConfirmDialog, data, config);

/** Whatever it closes with but "Yes" is a no. */
export const asks = async (dialog: MatDialog, data: ConfirmData) =>
  (await firstValueFrom(openConfirm(dialog, data).afterClosed())) === "Yes";
