import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { leads } from "../../protocol/room/rules.ts";
import { openOnce } from "../core/dialogs/open-once.ts";
import { saysYes } from "../core/dialogs/says-yes.ts";
import { addLoss } from "../core/losses.ts";
import { RoomClient } from "../room/room-client.ts";
import { WbService } from "./engine/wb-service.ts";

const leavePatience = 1000;

/** Opens, switches, leaves and ends the board. */
@Service()
export class BoardActions {
  readonly roomClient = inject(RoomClient);
  readonly #board = inject(WbService);
  readonly #dialog = inject(MatDialog);

  constructor() {
    const lost = "The drawing on the whiteboard will be lost.";
    const isDrawn = () => this.roomClient.isWhiteBoardRunning && this.#board.objects.size > 0;
    addLoss({ text: () => (isDrawn() && this.#endsWithMe ? lost : null), asks: ["leave"] });
    addLoss({ text: () => (isDrawn() ? lost : null), asks: ["end"] });
  }

  /** Starts or ends the board over the stage. */
  async whiteBoard() {
    if (this.roomClient._transparentWb) await this.roomClient.startStopTransparentWb(false);
    else if (this.roomClient.isWhiteBoardRunning) await this.stopWB();
    else {
      const { WhiteBoardStartDialog } = await import("./screen/start-dialog.ts");
      openOnce(this.#dialog, WhiteBoardStartDialog, { id: "whiteboardStart" });
    }
  }

  /** Starts or ends the see-through board over what the room shows. */
  async transparentWB() {
    if (this.roomClient._transparentWb) await this.stopWB();
    else await this.roomClient.startStopTransparentWb(true);
  }

  /** Leads back to the board, which is large then. */
  backToWB() {
    this.roomClient._peerWBBack = this.roomClient._smallView = false;
    this.roomClient.whiteBoardOpen = true;
  }

  /** Ends the board for everyone if I lead it, and otherwise on this screen only. */
  async stopWB() {
    if (!this.roomClient.isHostOrCoHost) {
      this.roomClient.whiteBoardOpen = false;
      this.roomClient._peerWBBack = true;
    } else if (!this.#board.objects.size || (await this.#isEndMeant())) await this.roomClient.stopWhiteBoard();
  }

  /** Ends the board before its last leader leaves the room. Doesn't wait long for the answer. */
  async leaveBoard() {
    if (!this.#endsWithMe) return;
    const ended = this.roomClient.stopWhiteBoard().catch((error: unknown) => this.roomClient.handleError(error));
    await Promise.race([ended, new Promise((wait) => setTimeout(wait, leavePatience))]);
  }

  get #endsWithMe() {
    const { isWhiteBoardRunning, isHostOrCoHost, PS_peers } = this.roomClient;
    return isWhiteBoardRunning && isHostOrCoHost && !PS_peers.some(leads);
  }

  async #isEndMeant() {
    const { NamedConfirmDialogComponent } = await import("../core/dialogs/named-confirm-dialog.ts");
    return saysYes(this.#dialog, NamedConfirmDialogComponent, { name: "endWhiteboard" });
  }
}
