import type { MatDialog } from "@angular/material/dialog";
import { openOnce } from "../core/dialogs/open-once.ts";
import type { RoomClient } from "../room/room-client.ts";

export const captionSettingsId = "cc-settings-dialog";

/** Beside the room, which stays in use. */
export async function openCaptionSettings(dialog: MatDialog) {
  const { CaptionSettingsDialogComponent } = await import("./caption-settings-dialog.ts");
  const opened = openOnce(dialog, CaptionSettingsDialogComponent, {
    id: captionSettingsId,
    ariaLabel: "Caption settings",
    width: "26rem",
    maxWidth: "calc(100vw - 16px)",
    position: { top: "72px", right: "clamp(8px, 100vw - 27rem, 24px)" },
    hasBackdrop: false,
    panelClass: "ccset-panel",
    autoFocus: "first-tabbable",
    restoreFocus: true,
  });
  // As soon as a dialog has the focus, Material hides everything else from screen readers.
  const room = document.querySelector("app-root");
  const hidden = new MutationObserver(() => room?.removeAttribute("aria-hidden"));
  if (room) hidden.observe(room, { attributeFilter: ["aria-hidden"] });
  opened.afterClosed().subscribe(() => hidden.disconnect());
}

/** The settings show at once how captions will look, before anybody speaks. */
export async function startCaptions(room: RoomClient, dialog: MatDialog) {
  await room.enableClosedCaption();
  if (room.ME_me?.isCCDisplaying) await openCaptionSettings(dialog);
}
