import type { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../../core/dialogs/open-once.ts";
import type { Credential } from "./credential-link.ts";

/** Opens the profile. With `verified`, it sends a code there at once, and asks for it. */
export async function openProfile(dialog: MatDialog, verified: Credential | null = null) {
  const { EditProfileDialog } = await import("./edit-profile-dialog.ts");
  openOnce(dialog, EditProfileDialog, { id: "edit-profile", width: "500px", autoFocus: "dialog", data: verified });
}
