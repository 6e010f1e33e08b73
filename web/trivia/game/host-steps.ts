import { inject, Service } from "@angular/core";
import { refusalOf } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { triviaMessages } from "../dialogs/trivia-texts.ts";

/** The steps of a game's host, one at a time. If the room refuses one, the host is told, and nothing changes. */
@Service()
export class HostSteps {
  readonly #room = inject(RoomClient);
  readonly #toasts = inject(ToastService);
  /** Whether a request is under way. */
  isBusy = false;

  /** Begins a game, if there is somebody to play. */
  async begin(game: () => unknown) {
    const { GS_groupedPeers: players, GS_nonGroupedPeers: waiting, ME_lockLobby: isLocked } = this.#room;
    if (!players.length) {
      this.#toasts.toast(isLocked && waiting.length ? triviaMessages.Admit : triviaMessages.Join, ToastKind.Warning);
      return;
    }
    await this.take(async () => {
      void this.#room.disableListenAll();
      await game();
    });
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
