import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";

/** Opens a question. Whatever it closes with but "yes" is a no. */
export async function saysYes<Data>(
  dialog: MatDialog,
  question: ComponentType<unknown>,
  data: Data,
  config: MatDialogConfig<Data> = {},
) {
  const opened = dialog.open<unknown, Data, string>(question, { data, width: "28rem", role: "alertdialog", ...config });
  return (await firstValueFrom(opened.afterClosed(), { defaultValue: undefined })) === "yes";
}
