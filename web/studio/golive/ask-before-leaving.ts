/*
 * Holds back the closing of a page with a running stream, through the desktop bridge and a dialog
 * where there is a bridge, otherwise through the browser's own prompt.
 */
import { inject, NgZone } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { desktopBridge } from "../../core/bridge.ts";
import { NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";

/** A stream ends with its page: who closes it, or loads it again, is asked. For constructors. */
export function askBeforeLeaving(isLive: () => boolean) {
  const bridge = desktopBridge();
  const dialog = inject(MatDialog);
  const zone = inject(NgZone);
  const ask = async () => {
    const id = "leaveLive";
    // A further request to close, while the question is still open, must not stack a second
    // dialog.
    if (dialog.getDialogById(id)) return;
    if (!isLive() || (await saysYes(dialog, NamedConfirmDialogComponent, { name: id }, { id })))
      await bridge?.closeRoomWindow();
  };
  if (bridge) bridge.onCloseWhileLive(() => void zone.run(ask));
  else
    addEventListener("beforeunload", (event) => {
      if (isLive()) event.preventDefault();
    });
}
