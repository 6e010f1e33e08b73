import type { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { type ConfirmData, ConfirmDialog, type ConfirmResult } from "./confirm.ts";

/** Asks a question in words of its own. Whatever it closes with but "Yes" is a no. */
export async function asks(dialog: MatDialog, data: ConfirmData) {
  const opened = dialog.open<ConfirmDialog, ConfirmData, ConfirmResult>(ConfirmDialog, { width: "28rem", data });
  return (await firstValueFrom(opened.afterClosed())) === "Yes";
}
