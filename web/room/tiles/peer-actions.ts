import type { ComponentType } from "@angular/cdk/overlay";
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { AlertPopupComponent, type AlertPopupData } from "../../core/dialogs/alert-popup.ts";
import {
  type DeleteConfirmationData,
  DeleteConfirmationDialog,
} from "../../core/dialogs/delete-confirmation-dialog.ts";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { RoomClient } from "../room-client.ts";

const mostPresenters = 3;

/** What can be done about another participant from their tile. The room tests the role again. */
@Service()
export class PeerActions {
  readonly #room = inject(RoomClient);
  readonly #dialog = inject(MatDialog);

  mutePeer = (peer: PeerRecord) => this.#asHost(() => this.#room.mutePeer(peer.id));
  allowToUnmutePeer = (peer: PeerRecord) => this.#asHost(() => this.#room.allowToUnmutePeer(peer.id));
  disablePeerVideo = (peer: PeerRecord) => this.#asHost(() => this.#room.disablePeerVideo(peer.id));
  allowToEnablePeerVideo = (peer: PeerRecord) => this.#asHost(() => this.#room.allowToEnablePeerVideo(peer.id));
  banPeerFromChat = (peer: PeerRecord) => this.#asHost(() => this.#room.banPeerFromChat(peer.id));
  unbanPeerFromChat = (peer: PeerRecord) => this.#asHost(() => this.#room.unbanPeerFromChat(peer.id));
  passMic = (peer: PeerRecord) => this.#asHost(() => this.#room.passMicToPeer(peer.id));
  removeMic = (peer: PeerRecord) => this.#asHost(() => this.#room.removeMicFromPeer(peer.id));
  makeCoHost = (peer: PeerRecord) => this.#asHost(() => this.#room.makeCoHost(peer.id));
  removeCoHost = (peer: PeerRecord) => this.#asHost(() => this.#room.removeCoHost(peer.id, false));
  callOnStage = (peer: PeerRecord) => this.#carryOut(this.#room.addPeerToStageGroup(peer.id));
  removeFromStage = (peer: PeerRecord) => this.#carryOut(this.#room.addPeerToNewGroundGroup(peer.id));

  removePeer = (peer: PeerRecord) =>
    this.#asHost(async () => {
      const question: DeleteConfirmationData = { name: "kickOut" };
      if (await this.#confirms(DeleteConfirmationDialog, question)) await this.#room.kickOutPeer(peer.id);
    });

  async inviteToGroup(peer: PeerRecord) {
    const invited = this.#room.PS_peersGroupInviteStatus;
    if (invited[peer.id]) return;
    invited[peer.id] = true;
    await this.#carryOut(this.#room.inviteToGroup(peer.id));
  }

  async cancelGroupJoinInvitation(peer: PeerRecord) {
    const invited = this.#room.PS_peersGroupInviteStatus;
    if (!invited[peer.id]) return;
    invited[peer.id] = false;
    await this.#carryOut(this.#room.cancelGroupJoinInvitation(peer.id));
  }

  async makePresenter(peer: PeerRecord) {
    const presenters = Object.values(this.#room.PS_peersPresenterStatus).filter(Boolean).length;
    if (presenters >= mostPresenters) {
      const data: AlertPopupData = { name: "Webinar-presenter-count" };
      this.#dialog.open(AlertPopupComponent, { data, width: "28rem" });
      return;
    }
    const question: NamedConfirmData = { name: "webinarMakePresenter" };
    if ((await this.#confirms(NamedConfirmDialogComponent, question)) && this.#room.ME_me?.isHost)
      await this.#carryOut(this.#room.makePresenter(peer.id));
  }

  async removePresenter(peer: PeerRecord) {
    const question: NamedConfirmData = { name: "webinarMakeAttendee" };
    if ((await this.#confirms(NamedConfirmDialogComponent, question)) && this.#room.ME_me?.isHost)
      await this.#carryOut(this.#room.removePresenter(peer.id, false));
  }

  async #asHost(act: () => Promise<void>) {
    const { ME_me: me } = this.#room;
    if (me?.isHost || me?.isCoHost) await this.#carryOut(act());
  }

  async #carryOut(act: Promise<void>) {
    try {
      await act;
    } catch (error) {
      this.#room.handleError(error);
    }
  }

  async #confirms(dialog: ComponentType<unknown>, data: unknown) {
    const opened = this.#dialog.open<unknown, unknown, string>(dialog, { data, width: "28rem", role: "alertdialog" });
    return (await firstValueFrom(opened.afterClosed(), { defaultValue: undefined })) === "yes";
  }
}
