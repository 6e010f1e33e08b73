import { inject, NgZone, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { desktopBridge } from "../../core/bridge.ts";
import { NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";

const id = "leaveLive";

/** A stream ends with its page: who closes it, or loads it again, is asked. */
@Service()
export class LeaveQuestion {
  readonly #dialog = inject(MatDialog);
  readonly #bridge = desktopBridge();
  #isWanted = false;

  constructor() {
    const zone = inject(NgZone);
    this.#bridge?.onCloseAsked(() => void zone.run(() => this.#ask()));
    addEventListener("beforeunload", (event) => {
      if (this.#isWanted && !this.#bridge) event.preventDefault();
    });
  }

  set isWanted(isWanted: boolean) {
    this.#isWanted = isWanted;
    void this.#bridge?.askBeforeClosing(isWanted);
  }

  async #ask() {
    if (this.#dialog.getDialogById(id)) return;
    if (this.#isWanted && !(await saysYes(this.#dialog, NamedConfirmDialogComponent, { name: id }, { id }))) return;
    this.isWanted = false;
    await this.#bridge?.closeRoomWindow();
  }
}
