import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { EventKind } from "../../../protocol/enumerations.ts";
import { AlertPopupComponent, type AlertPopupData } from "../../core/dialogs/alert-popup.ts";
import { isDesktopView } from "../../core/device.ts";
import { openQuestion } from "../../core/dialogs/open-dialog.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { type LargeGuest, largePlaceOf } from "../page/large-place.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { RoomClient } from "../room-client.ts";

/** Kinds of event in which a screen that is shared from the stage is shown to everyone. */
const modesWithPresentation: EventKind[] = [EventKind.Conference, EventKind.Webinar];

/** Why a shared screen is only seen in its owner's tile: something else has the large place. */
const smallWhile: Partial<Record<LargeGuest, string>> = {
  board: "while the whiteboard is open",
  film: "while you watch something together",
  games: "while games are shown",
  presentation: "while something else is presented",
};

const canCapture = "mediaDevices" in navigator && "getDisplayMedia" in navigator.mediaDevices;

/** What the bar does with my microphone, camera and screen. The host's restrictions come first. */
@Service()
export class MediaActions {
  readonly roomClient = inject(RoomClient);
  readonly activity = inject(ToastService);
  readonly #dialog = inject(MatDialog);

  get isMicOn() {
    return this.roomClient.ownMicrophone.isOn;
  }

  get isCameraOn() {
    return this.roomClient.ownCamera.isOn;
  }

  async toggleMic() {
    await (this.isMicOn ? this.muteMe() : this.unmuteMe());
  }

  async muteMe() {
    await this.#logged(this.roomClient.muteMic());
  }

  async unmuteMe() {
    const me = this.roomClient.ME_me;
    if (me?.isMutedByHost) this.activity.toast("You can't unmute until the host permits you.");
    else if (me) await this.roomClient.unmuteMic();
  }

  async toggleWebcam() {
    await (this.isCameraOn ? this.disableWebcam() : this.enableWebcam());
  }

  async enableWebcam() {
    const me = this.roomClient.ME_me;
    if (me?.isVideoDisabledByHost) this.activity.toast("You can't enable video until the host permits you.");
    else if (me) await this.roomClient.enableWebcam();
  }

  async disableWebcam() {
    await this.#logged(this.roomClient.disableWebcam());
  }

  /** Whether I can share my screen. Phones and tablets can't, and outside a locked lobby nobody would see it. */
  get canShareScreen() {
    return isDesktopView && canCapture && isAdmitted(this.roomClient);
  }

  async toggleShare() {
    await (this.roomClient.ME_shareState ? this.disableShare() : this.enableShare());
  }

  /** Shares my screen. On a conference's or webinar's stage it becomes the presentation, unless it is for my group. */
  async enableShare() {
    const room = this.roomClient;
    if (room.ME_me?.isVideoDisabledByHost) {
      this.activity.toast("You can't share screen until the host permits you.");
      return;
    }
    const presents = room.ME_me?.isHost || room.ME_me?.isWebinarPresenter; // all others share beside the presentation
    if (
      presents &&
      room.Event_mode === EventKind.Webinar &&
      room.PS_peers.some((peer) => peer.isProducingPresentationVideo)
    ) {
      const data: AlertPopupData = { name: "Webinar-ScreenShare" };
      openQuestion(this.#dialog, AlertPopupComponent, data);
      return;
    }
    const isOnStage = room.ME_me && modesWithPresentation.includes(room.Event_mode) && room.GS_isMeInPanelGroup;
    const isForAll = isOnStage && !room.hasLivePresentation && !room.ME_privateScreenShare;
    await this.#logged(isForAll ? room.enablePresentation() : room.enableShare());
    if (room.ME_secondVideoTrack && this.#smallSight) this.activity.toast(this.#smallSight);
  }

  /** Who sees my screen only in my tile, if anybody. */
  get #smallSight() {
    const room = this.roomClient;
    const small = "Others see your screen in a small window";
    if (room.Event_mode === EventKind.Trivia) return `${small} during trivia`;
    const guest = largePlaceOf(room);
    if (guest === "film" && !room.hasProgramme && room.awaitsFilm)
      return `${small}.${room.isHostOrCoHost ? " To show a film, press Show your screen." : ""}`;
    const reason = guest && smallWhile[guest];
    if (reason) return `${small} ${reason}`;
    const isForAll = room.Event_mode === EventKind.Normal && !room.ME_privateScreenShare;
    return isForAll && room.GS_otherGroups.length ? "People in other groups see your screen in a small window." : "";
  }

  async disableShare() {
    const room = this.roomClient;
    const isPresenting =
      modesWithPresentation.includes(room.Event_mode) &&
      room.ME_me?.isProducingPresentation &&
      room.ME_presentationVideoTrack;
    await this.#logged(
      isPresenting && !room.ME_sharingPresentationVideo ? room.disablePresentation() : room.disableShare(),
    );
  }

  /** Logs a refusal, as the change holds here anyway, or the user was told. */
  async #logged(change: Promise<unknown>) {
    try {
      await change;
    } catch (error) {
      this.roomClient.handleError(error);
    }
  }
}
