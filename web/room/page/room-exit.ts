import { inject, Injector, Service } from "@angular/core";
import { Router } from "@angular/router";
import { leads } from "../../../protocol/room/rules.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { AppState } from "../../core/app-state.ts";
import { isDesktopView } from "../../core/device.ts";
import { type ConfirmData, ConfirmDialog } from "../../core/dialogs/confirm.ts";
import { isMeant } from "../../core/dialogs/named-confirm-dialog.ts";
import { answerTo } from "../../core/dialogs/says-yes.ts";
import { Losses } from "../../core/losses.ts";
import { invitationOf } from "../../core/navigation/invitation.ts";
import { goToLanding } from "../../core/navigation/landing.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { BoardActions } from "../../whiteboard/board-actions.ts";
import { RoomClient } from "../room-client.ts";
import { isInside, screenOf } from "./room-screen.ts";

/** Leaves the room, and leads to where its user belongs. */
@Service()
export class RoomExit {
  readonly #appState = inject(AppState);
  readonly #room = inject(RoomClient);
  readonly #board = inject(BoardActions);
  readonly #toasts = inject(ToastService);
  readonly #router = inject(Router);
  readonly #losses = inject(Losses);
  readonly #injector = inject(Injector);

  /** Asks people who would lose something, or with `isAsked` everybody. Resolves with whether to leave. */
  async mayLeave({ isAsked = false } = {}) {
    const also = this.#losses.textOf("leave");
    if (this.#isOnlyHost) return this.#leavesLobby(also);
    return (!also && !isAsked) || isMeant(this.#injector, "leaveEvent", also);
  }

  /** Whether I am the only host, with a locked lobby that nobody else could open. */
  get #isOnlyHost() {
    const { isHostOrCoHost, ME_lockLobby, PS_peers: others } = this.#room;
    return isHostOrCoHost && ME_lockLobby && others.length > 0 && !others.some(leads);
  }

  async #leavesLobby(also: string | null) {
    const { dialog } = this.#room;
    const id = "onlyHost";
    if (dialog.getDialogById(id)) return false;
    const warning = "You are the only host. Nobody can come in any more when you leave.";
    const data: ConfirmData = {
      headerMessage: "Leave the event?",
      descriptionMessage: also ? `${warning}<br><br>${also}` : warning,
      noOptionMessage: "Stay",
      okayOptionMessage: "Leave",
      yesOptionMessage: "Open the lobby and leave",
    };
    const answer = await answerTo(dialog, ConfirmDialog, data, { id });
    if (answer === "yes") await this.#room.lockLobby(false);
    return answer === "yes" || answer === "okay";
  }

  async leave() {
    await this.#board.leaveBoard();
    const isEarly = !this.#room.isEventOver && ["notLive", "deviceCheck"].includes(screenOf(this.#room));
    if (isEarly) this.#room.postWebinarFeedback = null; // they haven't seen any of it
    const { isHostOrCoHost, postWebinarFeedback } = this.#room;
    const wasInside = isInside(this.#room);
    this.#room.close();
    this.clearRoomDetails();
    if (wasInside && this.#room.isAnythingLeft) return; // stays here, so that it can be saved
    if (!isHostOrCoHost && postWebinarFeedback?.eventId) {
      const email = this.#appState.CurrentUser?.email ?? "";
      this.#room.postWebinarFeedback = null;
      const queryParams = { ...postWebinarFeedback, email };
      await this.#router.navigate(["/thanks"], { queryParams, replaceUrl: true }).catch((error: unknown) => {
        this.#room.postWebinarFeedback = postWebinarFeedback; // the form didn't load, so the button for it stays
        throw error;
      });
    } else if (this.#appState.CurrentUser && isDesktopView)
      await this.#router.navigateByUrl("/dashboard", { replaceUrl: true });
    // Guests stay on this page, which offers the way back in.
    else if (!this.isGuestsPage || !wasInside) goToLanding(this.#placeOutside());
  }

  /** Whether this is a guest in a browser, who has no dashboard. */
  get isGuestsPage() {
    return !this.#appState.CurrentUser && !desktopBridge();
  }

  #placeOutside() {
    if (this.#appState.CurrentUser) return "";
    return this.#room.closeMessage === null ? invitationOf(this.#router.url) : "/joinevent";
  }

  clearRoomDetails() {
    this.#toasts.clearNotifications();
    this.#room.ME_clearMeData();
    this.#room.Event_clearEventData();
  }
}
