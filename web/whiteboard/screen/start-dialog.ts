/*
 * Collects a leader's choices for a new board and carries them out in a fixed order: open the
 * board, close the dialog, switch questions off if wanted, then give one person access. The
 * choices stay in this dialog until the start, except the lobby switch, which acts on the room at
 * once. While the board is being opened the whole dialog is inert, so it can't be started twice.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatAutocompleteModule } from "@angular/material/autocomplete";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSlideToggle, type MatSlideToggleChange } from "@angular/material/slide-toggle";
import { leads } from "../../../protocol/room/rules.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { RoomClient } from "../../room/room-client.ts";

/** Lets a leader start the board: who else may draw, who may ask, who comes in. */
@Component({
  selector: "white-board-welcome-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    MatAutocompleteModule,
    MatButton,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSlideToggle,
  ],
  templateUrl: "./start-dialog.html",
  styles: `
    mat-dialog-content {
      display: grid;
      align-content: start;
      gap: var(--vimo-space-5);
    }
    section {
      display: grid;
      grid-template-columns: 24px minmax(0, 1fr) auto;
      gap: 4px var(--vimo-space-3);
      align-items: center;
    }
    h3 {
      font: var(--mat-sys-title-small);
    }
    p,
    mat-form-field {
      grid-column: 2 / -1;
    }
    p {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
  `,
})
export class WhiteBoardStartDialog {
  readonly roomClient = inject(RoomClient);
  readonly #dialog = inject(MatDialogRef);
  /** The other person who may draw from the start. The room lets in one more later. */
  _selectedContributor: string | null = null;
  allowQuestionChoice = true;
  isSaving = false;

  /** What is typed to find people. */
  search = "";

  get found() {
    // Leaders are left out, as they may draw from the start anyway.
    return this.roomClient.GS_groupedPeers.filter((peer) => !leads(peer) && isFoundIn(peer.displayName, this.search));
  }

  /**
   * An arrow function, so that it keeps its `this` when handed on as a bare function. Nobody
   * chosen gives an empty name.
   */
  readonly nameOf = (peerId: string | null) => this.roomClient.peerOf(peerId ?? "")?.displayName ?? "";

  typed(text: string) {
    this.search = text;
    // Typing drops an earlier choice, so a name that is written but not picked from the list gives
    // nobody access.
    this._selectedContributor = null;
  }

  chosen(peerId: string) {
    this.search = "";
    this._selectedContributor = peerId;
  }

  /** Moves the switch once the room has done it. */
  admit({ source, checked }: MatSlideToggleChange) {
    // Puts the switch back to what the room has now. `checked` was read before that and still
    // holds the wish: switched on, it is true, and the lobby is asked to unlock with false.
    source.checked = !this.roomClient.ME_lockLobby;
    return this.roomClient.lockLobby(!checked);
  }

  async startVimoBoard() {
    this.isSaving = true;
    try {
      // If this fails, the dialog stays open with its choices, and nothing below is sent.
      await this.roomClient.boardHostAccess(true);
    } finally {
      this.isSaving = false;
    }
    this.#dialog.close();
    // Follows the opening, as does the access below: when a board opens, everyone who doesn't lead
    // gets their role afresh, which would wipe out an access given earlier.
    if (!this.allowQuestionChoice) await this.roomClient.toggleAllowQuestions({ checked: false });
    // Last, as they may have left meanwhile.
    if (this._selectedContributor)
      await this.roomClient.boardAllowWaitRemove({ id: this._selectedContributor, value: "access" });
  }
}
