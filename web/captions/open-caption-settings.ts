import type { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../core/dialogs/open-once.ts";
import type { RoomClient } from "../room/room-client.ts";

export const captionSettingsId = "cc-settings-dialog";

/** Opens the settings beside the room, which can still be used. */
export async function openCaptionSettings(dialog: MatDialog) {
  // Material hides everything but a dialog from screen readers, except elements with this attribute.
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

/** Starts captions, and opens their settings, which show how they will look before anybody speaks. */
export async function startCaptions(room: RoomClient, dialog: MatDialog) {
  await room.enableClosedCaption();
  if (room.ME_me?.isCCDisplaying) await openCaptionSettings(dialog);
}
