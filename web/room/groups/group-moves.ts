import { inject, Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { isOutside } from "../../../protocol/room/rules.ts";
import { asks, openConfirm } from "../../core/dialogs/asks.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { RoomClient } from "../room-client.ts";

/** The id of the lobby as a place for my own tile, as if it were a group. */
export const lobbyPlace = "lobby";

/** Changes groups, in the same way wherever that is offered. */
@Service()
export class GroupMoves {
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaService);
  readonly #toasts = inject(ToastService);
  /** The event in which I was told that I don't hear my former group any more. */
  #toldIn: string | null = "";

  async moveTo(group: GroupRecord) {
    const { GS_myGroupId } = this.#room;
    if (group.id === GS_myGroupId || this.#isHeldByTrivia()) return;
    if (group.lockStatus) await this.#ask(group);
    else await this.#walk(() => (GS_myGroupId ? this.#room.changeGroup(group.id) : this.#room.joinGroup(group.id)));
  }

  /** Changes groups. The first time, tells people that they don't hear each other any more. */
  async #walk(move: () => Promise<void>) {
    const room = this.#room;
    const former = room.GS_Groups.find(({ id }) => id === room.GS_myGroupId);
    await move();
    const group = room.GS_Groups.find(({ id }) => id === room.GS_myGroupId);
    if (!former || !group || former.id === group.id || former.isPanelGroup || group.isPanelGroup) return;
    const isParted = room.PS_peers.some((peer) => peer.iGroupId === former.id && !room.hears(peer));
    if (!isParted || this.#toldIn === room._roomId) return;
    this.#toldIn = room._roomId;
    const heard = room.Event_mode === EventKind.Conference ? "the stage and the people in it" : "the people in it";
    this.#toasts.tellAbsent(
      `You are in ${escapeMarkup(group.name)}. You hear only ${heard}. Press to go back.`,
      () => void this.#backTo(former.id),
    );
  }

  async #backTo(id: string) {
    const group = this.#room.GS_Groups.find((one) => one.id === id);
    if (group) await this.moveTo(group);
    else this.#toasts.toast("Nobody is in that group any more.");
  }

  /** Goes from my group to the lobby. */
  async backToLobby() {
    if (!this.#isHeldByTrivia() && (await this.#mayStandOutside())) await this.#room.leaveGroup();
  }

  async #mayStandOutside() {
    const { ME_me, ME_lockLobby, dialog } = this.#room;
    if (!isOutside(ME_me, null, ME_lockLobby)) return true;
    return asks(dialog, {
      headerMessage: "The lobby is locked",
      descriptionMessage: "If you leave your group, you wait outside until a host lets you in.",
      noOptionMessage: "Stay",
      yesOptionMessage: "Go to lobby",
    });
  }

  /** Whether I must stay in my group, as I play trivia. Then it says so. Hosts may go anywhere. */
  #isHeldByTrivia() {
    const { Event_mode, isHostOrCoHost, TS_isCampusTriviaMode } = this.#room;
    const isHeld = Event_mode === EventKind.Trivia && this.#trivia.TS_isTriviaStatus && !isHostOrCoHost;
    const host = TS_isCampusTriviaMode ? "" : " You are Trivia Host.";
    const text = `Trivia is running.${host} So, You are not allowed to join the other group.`;
    if (isHeld) this.#toasts.toast(text, ToastKind.Success);
    return isHeld;
  }

  /** Starts a group of my own. */
  async startGroup() {
    if (this.#isHeldByTrivia()) return;
    await this.#walk(() => (this.#room.GS_myGroupId ? this.#room.leaveAndCreateGroup() : this.#room.createGroup()));
  }

  /** Asks to join a locked group, whose members decide. The question closes when the host changes the rules. */
  async #ask({ id, name }: GroupRecord) {
    const room = this.#room;
    const hasAsked = room.GS_groupsJoinRequestStatus[id];
    room.destinationGroupID = id;
    const question = openConfirm(room.dialog, {
      headerMessage: `${name} is locked.`,
      yesOptionMessage: hasAsked ? "Withdraw Request" : "Request to Join Group",
      noOptionMessage: "Cancel",
    });
    room.dialogRefGroupJoinRequest = question;
    if ((await firstValueFrom(question.afterClosed())) !== "yes") return;
    const opened = room.GS_Groups.find((group) => group.id === id && !group.lockStatus);
    if (opened && !hasAsked) return this.moveTo(opened); // unlocked meanwhile
    await (hasAsked ? room.cancelJoinGroup(id) : room.cancelThenJoinGroup(id));
  }
}
