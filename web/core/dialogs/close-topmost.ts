import type { Injector } from "@angular/core";
import { MatDialog, MatDialogState } from "@angular/material/dialog";
import { DeleteConfirmationDialog } from "./delete-confirmation-dialog.ts";
import { hasTypedText } from "./open-dialog.ts";
import { saysYes } from "./says-yes.ts";

/** A dialog with a way back of its own, which may ask first. */
interface Form {
  wayBack?(): unknown;
}

/** Closes the dialog on top, unless its user wants to keep what they have typed there. False where there is none. */
export function closeTopmost(injector: Injector) {
  const dialog = injector.get(MatDialog);
  const top = dialog.openDialogs.findLast((one) => one.getState() === MatDialogState.OPEN);
  if (!top) return false;
  const form = top.componentInstance as Form | null;
  const close = async () => {
    if (!hasTypedText(top) || (await saysYes(dialog, DeleteConfirmationDialog, { name: "discardText" }))) top.close();
  };
  void (form?.wayBack ? form.wayBack() : close());
  return true;
}
