/*
 * Shows players the server address and the stream key that their streaming program needs, and lets
 * them copy or replace the key. The key itself lives in the room, so the pane holds no copy, only
 * whether it is readable. People who must sign in first are sent to a page that can lead them back
 * here.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatFormField, MatLabel, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { Router } from "@angular/router";
import { CopyService } from "../core/copy-service.ts";
import { NavigationLinksService } from "../core/navigation/navigation-links-service.ts";
import { gamePath, whipPath } from "../../protocol/stream-viewing.ts";
import { NamedConfirmDialogComponent } from "../core/dialogs/named-confirm-dialog.ts";
import { saysYes } from "../core/dialogs/says-yes.ts";
import { Named } from "../core/look/named.ts";
import { ToastKind } from "../core/toasts/toast-service.ts";
import { RoomClient } from "../room/room-client.ts";

/** What players copy into their streaming program. */
@Component({
  selector: "stream-key-pane",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatFormField, MatIcon, MatIconButton, MatInput, MatLabel, MatSuffix, Named],
  templateUrl: "./stream-key-pane.html",
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-4);
      max-width: 560px;
      padding-top: var(--vimo-space-5);
    }
    .keys {
      display: flex;
      flex-wrap: wrap;
      gap: var(--vimo-space-2);
    }
    .careful {
      display: flex;
      gap: var(--vimo-space-2);
      color: var(--vimo-warning);
    }
  `,
})
export class StreamKeyPane {
  readonly room = inject(RoomClient);
  readonly copying = inject(CopyService);
  readonly #links = inject(NavigationLinksService);
  readonly #dialog = inject(MatDialog);
  /**
   * Read once, when the pane is created, so it stays the address of this event even if the router
   * moves on.
   */
  readonly #url = inject(Router).url;
  visible_streamkey = false;

  /** Where games are sent. Empty if it doesn't follow from where they are watched. */
  get server() {
    const { Game_ServerBaseUrl: watched } = this.room;
    return watched.endsWith(gamePath) ? watched.replace(/^ws/, "http").replace(gamePath, whipPath) : "";
  }

  get streamkey_texttype() {
    // Works as the input's type, so hiding the key masks it in the field without changing its
    // value; copying reads the room and works either way.
    return this.visible_streamkey ? "text" : "password";
  }

  streamkey_visibility() {
    this.visible_streamkey = !this.visible_streamkey;
  }

  copyStreamKey() {
    return this.copying.copy(this.room.Game_myStreamKey, "Stream key copied");
  }

  signup() {
    this.#goTo("signup");
  }

  goToLogin() {
    this.#goTo("login");
  }

  async change() {
    // Without a yes the old key stays in use. The toast waits for the new key, so a failed request
    // doesn't announce one.
    if (!(await saysYes(this.#dialog, NamedConfirmDialogComponent, { name: "newStreamKey" }))) return;
    await this.room.changeGameStreamKey();
    this.room.activity.toast("Your old key no longer works. Copy the new one.", ToastKind.Success, 5000);
  }

  /** Opens a page for signing in, from which the way leads back to this event. */
  #goTo(page: "login" | "signup") {
    // Set before the navigation starts, so that the sign-in page finds it.
    this.room.appState.pathAfterSignIn = this.#url;
    this.#links.NavigationLinks(page);
  }
}
