import { inject, NgZone, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { desktopBridge } from "../../core/bridge.ts";
import { askBeforeReload } from "../../core/dialogs/ask-before-reload.ts";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";

/** A stream ends with its page, and so does a programme: who closes it, or loads it again, is asked. */
@Service()
export class LeaveQuestion {
  readonly #dialog = inject(MatDialog);
  readonly #bridge = desktopBridge();
  #name: NamedConfirmData["name"] | null = null;

  constructor() {
    const zone = inject(NgZone);
    this.#bridge?.onCloseAsked(() => void zone.run(() => this.#ask()));
    askBeforeReload(() => this.#name !== null);
  }

  /** What is asked; null while nothing ends with the page. */
  set name(name: NamedConfirmData["name"] | null) {
    this.#name = name;
    void this.#bridge?.askBeforeClosing(name !== null);
  }

  async #ask() {
    const name = this.#name;
    if (name && this.#dialog.getDialogById(name)) return;
    if (name && !(await saysYes(this.#dialog, NamedConfirmDialogComponent, { name }, { id: name }))) return;
    this.name = null;
    await this.#bridge?.closeRoomWindow();
  }
}
