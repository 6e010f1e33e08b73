import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { mostPresenters } from "../../../protocol/room/audience.ts";
import { eventKinds } from "../../../protocol/event-kinds.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { AlertPopupComponent, type AlertPopupData } from "../../core/dialogs/alert-popup.ts";
import {
  type DeleteConfirmationData,
  DeleteConfirmationDialog,
} from "../../core/dialogs/delete-confirmation-dialog.ts";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { openQuestion } from "../../core/dialogs/open-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { CoHostRecordAccessDialogService } from "../lobby/co-host-record-access-dialog.ts";
import { ConfirmMakeTriviaHostDialog, type TriviaHostQuestion } from "../lobby/confirm-make-triviahost-dialog.ts";
import { RoomClient } from "../room-client.ts";

/**
 * The name goes through escapeMarkup before the tags are put around it. The other way round, the
 * tags would be escaped along with it.
 */
const boldNameOf = ({ displayName }: PeerRecord) => `<b>${escapeMarkup(displayName)}</b>`;

/** What I can do about another person, from their tile. The room checks my role again. */
@Service()
export class PeerActions {
  readonly #room = inject(RoomClient);
  readonly #dialog = inject(MatDialog);
  readonly #chatService = inject(ChatService);
  readonly #toasts = inject(ToastService);
  readonly #trivia = inject(TriviaService);
  readonly #coHostRecordAccessDialog = inject(CoHostRecordAccessDialogService);

  openChat = (peer: PeerRecord) => {
    // Asked at the moment of the press, as trivia may have begun since the button was drawn.
    if (this.#isSilenced(peer))
      this.#toasts.toast("Trivia is running. You are not allowed to chat with participants except your group.");
    else this.#chatService.openChat({ peerId: peer.id, name: peer.displayName });
  };

  /**
   * This and the next lines up to makeCoHost differ in the room call alone. The promise also
   * resolves when #asHost skips the call, so a caller can't tell a skipped action from a finished
   * one.
   */
  mutePeer = (peer: PeerRecord) => this.#asHost(() => this.#room.mutePeer(peer.id));
  allowToUnmutePeer = (peer: PeerRecord) => this.#asHost(() => this.#room.allowToUnmutePeer(peer.id));
  disablePeerVideo = (peer: PeerRecord) => this.#asHost(() => this.#room.disablePeerVideo(peer.id));
  allowToEnablePeerVideo = (peer: PeerRecord) => this.#asHost(() => this.#room.allowToEnablePeerVideo(peer.id));
  banPeerFromChat = (peer: PeerRecord) => this.#asHost(() => this.#room.banPeerFromChat(peer.id));
  unbanPeerFromChat = (peer: PeerRecord) => this.#asHost(() => this.#room.unbanPeerFromChat(peer.id));
  passMic = (peer: PeerRecord) => this.#asHost(() => this.#room.passMicToPeer(peer.id));
  removeMic = (peer: PeerRecord) => this.#asHost(() => this.#room.removeMicFromPeer(peer.id));
  makeCoHost = (peer: PeerRecord) => this.#asHost(() => this.#room.makeCoHost(peer.id));
  /** A recording goes on, unless the host wants it to end too. */
  removeCoHost = (peer: PeerRecord) =>
    this.#asHost(() =>
      peer.isRecording
        ? this.#coHostRecordAccessDialog.openRequestDialogBox(peer.id)
        : this.#room.removeCoHost(peer.id, false),
    );
  /**
   * Unlike the actions above, this goes to the room without #asHost. The menu shows its line to
   * hosts and co-hosts.
   */
  callOnStage = (peer: PeerRecord) => this.#room.addPeerToStageGroup(peer.id);
  /**
   * Somebody leaves the stage by being added to a new ground group, not by a removal from the
   * stage group.
   */
  removeFromStage = (peer: PeerRecord) => this.#room.addPeerToNewGroundGroup(peer.id);

  addPeerStreamToStudio = (peer: PeerRecord) => this.#room.addPeerVideo(peer.id);
  removePeerStreamFromStudio = (peer: PeerRecord) => this.#room.removePeerVideo(peer.id);

  removePeer = (peer: PeerRecord) =>
    this.#asHost(async () => {
      // Escaped once and used twice, in the question and in the toast, as both texts are put
      // together with markup or shown by the toasts.
      const name = escapeMarkup(peer.displayName);
      // The advice makes sense where there is a lobby to lock and it isn't locked yet. With a
      // locked lobby, or an event kind without one, the question ends after "again."
      const isOpen = eventKinds[this.#room.Event_mode].hasLobby && !this.#room.ME_lockLobby;
      const advice = isOpen ? " Lock the lobby, too, if they may try another window." : "";
      const more = `<br><b>${name}</b> stays out, unless you let them in again.${advice}`;
      const question: DeleteConfirmationData = { name: "kickOut", more };
      // Anything but a yes ends here, before the room has been told anything.
      if (!(await saysYes(this.#dialog, DeleteConfirmationDialog, question))) return;
      await this.#room.kickOutPeer(peer.id);
      // The toast holds on to this record, so the id is at hand for the way back even when the
      // person's tile is gone.
      this.#toasts.tellAbsent(`${name} is out. Press here to let them in again.`, () => void this.#letInAgain(peer));
    });

  /**
   * The way back from removePeer, started from its toast. The second toast waits for the room, so
   * it isn't shown if the call rejects.
   */
  async #letInAgain({ id, displayName }: PeerRecord) {
    await this.#room.letInAgain(id);
    this.#toasts.toast(`${escapeMarkup(displayName)} can join again.`);
  }

  makeTriviaHost = (peer: PeerRecord) =>
    this.#asHost(async () => {
      const name = boldNameOf(peer);
      // A host and a trivia host who isn't the host read different warnings, as they give away
      // different things.
      const question = this.#room.isHost
        ? `This makes ${name} the trivia host in your place, and a host of the event. Are you sure?`
        : `This will transfer all your trivia host controls and host controls to ${name}. Are you sure?`;
      if (!(await this.#confirmsTriviaHost(question))) return;
      const { ME_me: me } = this.#room;
      // My own record is read after the answer, not before the question, as my role may have
      // changed while the dialog was open. The room gets both ids: who takes over, then who gives
      // up.
      if (me?.isTriviaHost) await this.#room.makeTriviaHost(peer.id, me.id);
    });

  removeTriviaHost = (peer: PeerRecord) =>
    this.#asHost(async () => {
      const question = `This will take away the Trivia host controls and all other host controls from ${boldNameOf(peer)}. Are you sure?`;
      // Being a co-host is enough for #asHost but not here: isHost is asked again once the dialog
      // has closed. A co-host who says yes therefore changes nothing.
      if ((await this.#confirmsTriviaHost(question)) && this.#room.ME_me?.isHost)
        await this.#room.removeTriviaHost(peer.id);
    });

  openVideoLinkForPeer = (peer: PeerRecord) =>
    this.#asHost(async () => {
      await this.#room.openVideoLinkForPeer(peer.id);
      this.#toasts.toast(`${escapeMarkup(peer.displayName)} sees their video settings now`);
    });

  openVideoShareForPeer = (peer: PeerRecord) =>
    this.#asHost(async () => {
      await this.#room.openVideoShareForPeer(peer.id);
      this.#toasts.toast(`${escapeMarkup(peer.displayName)} sees their songs now, and starts or stops one there`);
    });

  async shareVideoSettingforpeer({ id: peerId, displayName: name }: PeerRecord) {
    // Imported on demand, so the dialog's code is loaded when somebody first asks for it and not
    // with every tile.
    const { KaraokeSongLinkDialogComponent } = await import("../../watchparty/songs/karaoke-song-link-dialog.ts");
    const config = { id: "karaoke-song-link-dialog", width: "40rem", data: { peerId, name } };
    openOnce(this.#dialog, KaraokeSongLinkDialogComponent, config);
  }

  inviteToGroup = (peer: PeerRecord) => this.#room.inviteToGroup(peer.id);
  cancelGroupJoinInvitation = (peer: PeerRecord) => this.#room.cancelGroupJoinInvitation(peer.id);

  async makePresenter(peer: PeerRecord) {
    // By name, as somebody with a phone beside their laptop is one. The room knows them better, and looks again.
    const presenters = new Set(
      this.#room.PS_peers.flatMap(({ isWebinarPresenter, displayName }) => (isWebinarPresenter ? displayName : [])),
    );
    // The set counts names, not connections. If the most were 3 and the presenters were Ana, Ana
    // and Ben, its size would be 2 and Cleo could still be added. With Ana, Ben and Cleo it is
    // full, yet a second device of Ana's passes, as her name is in the set.
    if (presenters.size >= mostPresenters && !presenters.has(peer.displayName)) {
      const data: AlertPopupData = { name: "Webinar-presenter-count" };
      openQuestion(this.#dialog, AlertPopupComponent, data);
      return;
    }
    const question: NamedConfirmData = { name: "webinarMakePresenter", person: boldNameOf(peer) };
    // The order matters: my role is read after the yes, so a host who lost the role while the
    // dialog was open sends nothing.
    if ((await saysYes(this.#dialog, NamedConfirmDialogComponent, question)) && this.#room.ME_me?.isHost)
      await this.#room.makePresenter(peer.id);
  }

  async removePresenter(peer: PeerRecord) {
    const question: NamedConfirmData = { name: "webinarMakeAttendee", person: boldNameOf(peer) };
    if ((await saysYes(this.#dialog, NamedConfirmDialogComponent, question)) && this.#room.ME_me?.isHost)
      await this.#room.removePresenter(peer.id, false);
  }

  /** Whether I may not write to this person, as their group is still answering trivia questions. */
  #isSilenced(peer: PeerRecord) {
    const { isTriviaRunning, isHostOrCoHost, GS_myGroupPeers } = this.#room;
    // The group is searched by identity, so this works with the very record that the room client
    // holds. A copy with the same id would count as somebody from another group.
    const isOpen = isHostOrCoHost || leads(peer) || GS_myGroupPeers.includes(peer);
    // For example, a plain player who presses chat on a player of another group is silenced during
    // the questions. The same press goes through once the leaderboard is in view, or if either of
    // the two leads.
    return isTriviaRunning && !this.#trivia.TS_viewLeaderboardValue && !isOpen;
  }

  async #confirmsTriviaHost(Message: string) {
    const id = "make-triviahost-conformation";
    // A dialog id may be open once at a time. A second press while the question stands counts as a
    // no, so its action stops and the first one still gets its answer.
    if (this.#dialog.getDialogById(id)) return false;
    const data: TriviaHostQuestion = { Message };
    // With disableClose, neither Escape nor a click beside the dialog closes it, so the answer
    // comes from the dialog itself.
    return saysYes(this.#dialog, ConfirmMakeTriviaHostDialog, data, { id, disableClose: true });
  }

  /**
   * The role is read once, before the act starts. An act that waits for a dialog has to look again
   * by itself if the role still matters then. Errors of the act reach the caller, as it is
   * awaited.
   */
  async #asHost(act: () => Promise<unknown>) {
    if (this.#room.isHostOrCoHost) await act();
  }
}
