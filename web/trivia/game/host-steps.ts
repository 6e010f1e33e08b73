import { inject, Service } from "@angular/core";
import { refusalOf, RoomError } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { triviaMessages } from "../dialogs/trivia-texts.ts";
import { TriviaGame } from "../trivia-game.ts";

/** The steps of a game's host, one at a time. If the room refuses one, the host is told, and nothing changes. */
@Service()
export class HostSteps {
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaGame);
  readonly #toasts = inject(ToastService);
  /** Whether a request is under way. */
  isBusy = false;

  /** Keeps the players in their groups, takes the host out of theirs, and then begins the game. */
  async begin(game: () => unknown) {
    const room = this.#room;
    if (!room.GS_groupedPeers.length) {
      this.#toasts.toast(triviaMessages.Join, ToastKind.Warning);
      return;
    }
    await this.take(async () => {
      this.#trivia.takenByGame = {
        groupId: room.GS_myGroupPeers.length ? room.GS_myGroupId : null,
        hadNoGroups: !room.Event_isBreakoutRoomEnabled,
      };
      try {
        await this.#standAlone();
        void room.disableListenAll();
        await game();
      } catch (error) {
        await this.giveBack();
        throw error;
      }
    });
  }

  async #standAlone() {
    const room = this.#room;
    if (!room.Event_isBreakoutRoomEnabled) await room.enableBreakoutRoom();
    if (!room.Event_isBreakoutRoomEnabled) throw new RoomError("The groups are being merged. Start again in a moment.");
    if (room.GS_myGroupPeers.length) await (room.GS_myGroupId ? room.leaveAndCreateGroup() : room.createGroup());
  }

  /** Brings the host back to their group, and everybody together where there was only one group. */
  async giveBack() {
    const room = this.#room;
    const taken = this.#trivia.takenByGame;
    this.#trivia.takenByGame = null;
    if (!taken) return;
    const others = room.GS_otherGroups.filter(({ isPanelGroup }) => !isPanelGroup);
    const group = others.find(({ id }) => id === taken.groupId) ?? others.find(({ lockStatus }) => !lockStatus);
    if (taken.groupId && group && !room.GS_myGroupPeers.length) await room.changeGroup(group.id);
    const groups = room.GS_Groups.filter(({ isPanelGroup }) => !isPanelGroup);
    if (taken.hadNoGroups && groups.length === 1) await room.disableBreakoutRoom();
  }

  async take(step: () => unknown) {
    if (this.isBusy) return false;
    this.isBusy = true;
    try {
      await step();
      return true;
    } catch (error) {
      this.tellReason(error);
      return false;
    } finally {
      this.isBusy = false;
    }
  }

  readonly tellReason = (error: unknown) => {
    this.#toasts.toast(
      escapeMarkup(refusalOf(error).message ?? "This did not work. Please try again."),
      ToastKind.Danger,
      5000,
    );
  };
}
