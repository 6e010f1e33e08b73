/*
 * Takes sound, video or chat from people and gives them back, and keeps the flags on the peer
 * records in step with the room. A host's call goes out as a socket request; the flags themselves
 * are set by the `notifications` handlers, through `#markMe`, `#markPeer` or `#markAll`. Calls for
 * everybody run their own handler once the request has succeeded, while calls for one person only
 * ask.
 */
import { inject, Service } from "@angular/core";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { floorOf, hasFloor } from "../../../protocol/room/rules.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { AudioModes } from "./audio-modes.ts";
import { Camera } from "./camera.ts";
import { Microphone } from "./microphone.ts";
import { Peers } from "./peers.ts";
import { Presentation } from "./presentation.ts";
import { RoomSocket } from "./room-socket.ts";
import { ScreenShare } from "./screen-share.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

type Mark = "isMutedByHost" | "isVideoDisabledByHost" | "isChatBannedByHost";

/**
 * The state that `clear` resets by copying a new instance over the service, so a field added here
 * is reset as well.
 */
class RestrictionsFields {
  Event_isMutedAll = false;
  Event_isVideoDisabledAll = false;
}

/** Sound, video and chat, which hosts can take from one person or from all, and give back. */
@Service()
export class Restrictions extends RestrictionsFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #audio = inject(AudioModes);
  readonly #microphone = inject(Microphone);
  readonly #camera = inject(Camera);
  readonly #share = inject(ScreenShare);
  readonly #presentation = inject(Presentation);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);

  readonly notifications = {
    mutePeer: () => {
      // When the flag was set already, or there is no record of me yet, it ends here: a repeated
      // notice neither shows a second toast nor mutes again.
      if (!this.#markMe("isMutedByHost", true, "You are muted by the host.")) return;
      this.#microphone.muteMic().catch((error: unknown) => this.#session.handleError(error));
    },
    // Only gives back the right. The microphone stays as it is until the user turns it on.
    allowToUnmutePeer: () => void this.#markMe("isMutedByHost", false, "You can unmute yourself now."),
    disablePeerVideo: () => {
      if (!this.#markMe("isVideoDisabledByHost", true, "Your video and screen share are disabled by the host.")) return;
      // One flag covers camera, screen share and presentation, so all three are ended. None waits
      // for another, and the flag stays set even if the camera fails to stop.
      this.#camera.disableWebcam().catch((error: unknown) => this.#session.handleError(error));
      void this.#share.disableShare();
      void this.#presentation.endPresentation();
    },
    allowToEnablePeerVideo: () =>
      void this.#markMe("isVideoDisabledByHost", false, "You can enable your video and share your screen now."),
    banPeerFromChat: () =>
      void this.#markMe("isChatBannedByHost", true, "You are banned from public chat by the host."),
    unbanPeerFromChat: () => void this.#markMe("isChatBannedByHost", false, "You can use the public chat again."),

    // The flag is set in any case; `isByName` decides only whether a toast names the person.
    peerMutedByHostModeChanged: ({ peerID, mode, isByName }) =>
      this.#markPeer(peerID, "isMutedByHost", mode, isByName, " is muted by Host.", " to unmute."),
    peerVideoDisabledByHostModeChanged: ({ peerID, mode, isByName }) =>
      this.#markPeer(
        peerID,
        "isVideoDisabledByHost",
        mode,
        isByName,
        "'s video is disabled by Host.",
        " to enable the video.",
      ),
    // Has no `isByName`, so a change to somebody's chat is told each time.
    peerChatBannedByHostModeChanged: ({ peerID, mode }) =>
      this.#markPeer(
        peerID,
        "isChatBannedByHost",
        mode,
        true,
        " is banned from public chat by Host.",
        " to use public chat.",
      ),

    // The page of the host who has switched it runs these, too.
    muteAll: () => {
      // Kept apart from the flags of the peers, because `#markAll` leaves out those who have the
      // floor: the room can be muted while some of its people are not.
      this.Event_isMutedAll = true;
      this.#markAll("isMutedByHost", true, "sound");
    },
    disableAllVideo: () => {
      this.Event_isVideoDisabledAll = true;
      this.#markAll("isVideoDisabledByHost", true, "video");
    },
    allowToUnmuteAll: () => {
      this.Event_isMutedAll = false;
      this.#markAll("isMutedByHost", false, "sound");
    },
    allowToEnableAllVideo: () => {
      this.Event_isVideoDisabledAll = false;
      this.#markAll("isVideoDisabledByHost", false, "video");
    },
  } satisfies NotificationHandlers;

  /**
   * A value missing from the snapshot counts as false, so old restrictions don't outlive a new
   * entry. The flags of single people are not touched here.
   */
  applySnapshot({ isMutedAll = false, isAllVideoDisabled = false }: RoomSnapshot) {
    this.Event_isMutedAll = isMutedAll;
    this.Event_isVideoDisabledAll = isAllVideoDisabled;
  }

  clear() {
    Object.assign(this, new RestrictionsFields());
  }

  /**
   * The request comes first: if it is rejected, the error goes to the caller and nothing is marked
   * on this page. The other three calls for everybody keep the same order.
   */
  async muteAll() {
    await this.#socket.request("muteAllPeers");
    this.notifications.muteAll();
  }

  async allowToUnmuteAll() {
    await this.#socket.request("allowToUnmuteAll");
    this.notifications.allowToUnmuteAll();
  }

  async disableAllVideo() {
    await this.#socket.request("disableAllVideo");
    this.notifications.disableAllVideo();
  }

  async allowToEnableAllVideo() {
    await this.#socket.request("allowToEnableAllVideo");
    this.notifications.allowToEnableAllVideo();
  }

  // Each change for one person is told to all others, also to the host who made it.
  async mutePeer(peerId: string) {
    await this.#socket.request("mutePeer", { peerId });
  }

  async allowToUnmutePeer(peerId: string) {
    await this.#socket.request("allowToUnmutePeer", { peerId });
  }

  async disablePeerVideo(peerId: string) {
    await this.#socket.request("disablePeerVideo", { peerId });
  }

  async allowToEnablePeerVideo(peerId: string) {
    await this.#socket.request("allowToEnablePeerVideo", { peerId });
  }

  async banPeerFromChat(peerId: string) {
    await this.#socket.request("banPeerFromChat", { peerId });
  }

  async unbanPeerFromChat(peerId: string) {
    await this.#socket.request("unbanPeerFromChat", { peerId });
  }

  async kickOutPeer(peerId: string) {
    await this.#socket.request("kickOutPeer", { peerId });
  }

  async letInAgain(peerId: string) {
    await this.#socket.request("letInAgain", { peerId });
  }

  /** Sets a flag of mine, and tells me. False if it was so already, so that nothing is said twice. */
  #markMe(mark: Mark, on: boolean, text: string) {
    const me = this.#session.ME_me;
    if (!me || me[mark] === on) return false;
    // Set before the toast and before the caller goes on, so the next notice of the same kind
    // finds it and is dropped.
    me[mark] = on;
    this.#toast.toast(text, on ? ToastKind.Warning : ToastKind.Info, 5000);
    return true;
  }

  /**
   * Unlike `#markMe` it doesn't compare with the old value, so a repeated notice with `isNews` is
   * shown again. The name stands before `taken` but before `given` too, after a fixed beginning:
   * "Ana is muted by Host." or "Host allowed Ana to unmute."
   */
  #markPeer(peerId: string, mark: Mark, on: boolean, isNews: boolean, taken: string, given: string) {
    const peer = this.#peers.peerOf(peerId);
    if (!peer) return;
    peer[mark] = on;
    if (!isNews) return;
    // The text carries markup for the bold name, so a sign such as `<` in the name itself has to
    // be escaped to be shown as it is.
    const name = `<b>${escapeMarkup(peer.displayName)}</b>`;
    this.#toast.toast(on ? name + taken : `Host allowed ${name}${given}`);
  }

  /** Sets everybody's flag by the same rule as the room. */
  #markAll(mark: Mark, on: boolean, sends: "sound" | "video") {
    const { roomSound } = this.#audio;
    // Writes every record, not only those that change. With `on` true, whoever has the floor for
    // `sends` ends with false, even if the flag was true before; with `on` false the floor doesn't
    // matter and all are cleared.
    for (const peer of this.#peers.PS_peers) peer[mark] = on && !hasFloor(floorOf(peer, roomSound), sends);
  }
}
