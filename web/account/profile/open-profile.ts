import type { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../../core/dialogs/open-once.ts";

export async function openProfile(dialog: MatDialog) {
  const { EditProfileDialog } = await import("./edit-profile-dialog.ts");
  openOnce(dialog, EditProfileDialog, { id: "edit-profile", width: "500px", autoFocus: "dialog" });
}
