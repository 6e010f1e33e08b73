import type { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../core/dialogs/open-once.ts";
import type { RoomClient } from "../room/room-client.ts";

export const captionSettingsId = "cc-settings-dialog";

/** Beside the room, which stays in use. */
export async function openCaptionSettings(dialog: MatDialog) {
  // Material hides all but a dialog from screen readers, and spares what has this mark.
  const room = document.querySelector("app-root");
  room?.setAttribute("aria-live", "off");
  const { CaptionSettingsDialogComponent } = await import("./caption-settings-dialog.ts");
  const opened = openOnce(dialog, CaptionSettingsDialogComponent, {
    id: captionSettingsId,
    ariaLabel: "Caption settings",
    width: "26rem",
    maxWidth: "calc(100vw - 16px)",
    maxHeight: "calc(100dvh - 80px)", // it begins below the header
    hasBackdrop: false,
    panelClass: "ccset-panel",
  });
  opened.afterClosed().subscribe(() => room?.removeAttribute("aria-live"));
}

/** The settings show at once how captions will look, before anybody speaks. */
export async function startCaptions(room: RoomClient, dialog: MatDialog) {
  await room.enableClosedCaption();
  if (room.ME_me?.isCCDisplaying) await openCaptionSettings(dialog);
}
