import { inject, Service } from "@angular/core";
import { merge } from "rxjs";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { asks } from "../../core/dialogs/asks.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Camera } from "./camera.ts";
import { GroupList } from "./group-list.ts";
import { OkayNotice } from "./okay-notice.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { ScreenShare } from "./screen-share.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

/**
 * What `clear` puts back to its defaults. The people who were apart aren't in here, as they must
 * outlive a lost connection.
 */
class GroupSharingFields {
  Event_isPrivateVideoEnabled = true;
  Event_isPrivateScreenShareEnabled = true;
}

interface KeptSharing {
  wereApart: readonly string[];
}

/** Camera and screen for my own group only: the host's permission, and my choice. */
@Service()
export class GroupSharing extends GroupSharingFields implements Topic<KeptSharing> {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #list = inject(GroupList);
  readonly #camera = inject(Camera);
  readonly #share = inject(ScreenShare);
  readonly #notice = inject(OkayNotice);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  /** The people who were in other groups when the connection was lost. */
  #wereApart: readonly string[] = [];

  readonly notifications = {
    peerPublicPrivateVideoModeChanged: ({ peerId, mode }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) peer.isProducingPrivateVideo = mode;
    },
    peerPublicPrivateScreenShareModeChanged: ({ peerId, mode }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) peer.isProducingPrivateShareScreen = mode;
    },
    privateVideoFeatureStatusChanged: ({ status }) => {
      this.Event_isPrivateVideoEnabled = status;
      // Being allowed changes nothing for me yet, so it's just announced. When it's forbidden
      // while my camera is private, the question carries the news as its heading and no separate
      // notice is needed.
      if (status)
        this.#notice.prepareOkayPopup({
          heading: "Host has enabled private video share",
          text: 'Switch on "Only my group sees my video" in the camera menu to use it.',
          opens: "Camera",
        });
      else if (this.#camera.ME_privateVideo) void this.#endPrivateVideo("Host has disabled private video share");
      else this.#notice.prepareOkayPopup({ heading: "Host has disabled private video share" });
    },
    privateScreenShareFeatureStatusChanged: ({ status }) => {
      this.Event_isPrivateScreenShareEnabled = status;
      if (status)
        this.#notice.prepareOkayPopup({
          heading: "Host has enabled private screen share",
          text: 'Switch on "Only my group sees my screen" in the share menu to use it.',
          opens: "Share",
        });
      else if (this.#share.ME_privateScreenShare) void this.#endPrivateScreen("Host has disabled private screen share");
      else this.#notice.prepareOkayPopup({ heading: "Host has disabled private screen share" });
    },
    groupFeaturesChanged: ({ isPrivateVideoEnabled, isPrivateScreenShareEnabled }) => {
      this.Event_isPrivateVideoEnabled = isPrivateVideoEnabled;
      this.Event_isPrivateScreenShareEnabled = isPrivateScreenShareEnabled;
    },
    privateSharingEnded: ({ sourceType }) => this.#endMerged(sourceType),
  } satisfies NotificationHandlers;

  constructor() {
    super();
    // The list also emits for changes that have nothing to do with the stage, so the last state is
    // remembered. With off, on, on, the question comes once; leaving the stage makes it possible
    // again.
    let wasSeen = false;
    merge(this.#list.updated, this.#session.modeChanged).subscribe(() => {
      // A studio's programme also shows what is only for the stage.
      const isSeen = this.#list.GS_isMeInPanelGroup && this.#session.Event_mode !== EventKind.Studio;
      if (isSeen && !wasSeen) void this.#endPrivateVideo("You are on the stage");
      wasSeen = isSeen;
    });
  }

  applySnapshot({ isPrivateVideoEnabled = true, isPrivateScreenShareEnabled = true }: RoomSnapshot) {
    this.Event_isPrivateVideoEnabled = isPrivateVideoEnabled;
    this.Event_isPrivateScreenShareEnabled = isPrivateScreenShareEnabled;
    if (!isPrivateVideoEnabled) void this.#endPrivateVideo("Host has disabled private video share"); // while I was away
    // Relies on the group list having the new groups already. With an empty list nobody would be
    // in my group, and no merge would be found.
    if (this.#haveMerged) this.#endKept();
    // The note serves for one return; the next loss makes a new one.
    this.#wereApart = [];
  }

  clear() {
    // Has to read the groups while the list still has them.
    this.#wereApart = this.#peopleApart;
    Object.assign(this, new GroupSharingFields());
  }

  forget() {
    this.#wereApart = [];
  }

  keep() {
    return { wereApart: this.#peopleApart };
  }

  /**
   * Kept data without this field counts as nobody apart, so no merge is found from it.
   */
  restore({ wereApart = [] }: Partial<KeptSharing>) {
    this.#wereApart = wereApart;
  }

  get #peopleApart() {
    const { GS_Groups: known, GS_otherGroups: others } = this.#list;
    // An empty list means that the connection is gone already, so the earlier note stands. With
    // groups of me and of Ana, the first `clear` notes Ana; a second one, with no groups left,
    // notes her again.
    return known.length ? others.flatMap(({ peers }) => peers) : this.#wereApart;
  }

  /** Whether all groups have become one while I was away. */
  get #haveMerged() {
    const { GS_myGroupPeers: mine, GS_otherGroups: others } = this.#list;
    // Both halves are needed. The first holds if no other group is left or the others are stages.
    // The second asks for somebody who was apart and is with me now, without which a room that had
    // one group all along would count as merged. If Ana was apart and now shares my group beside a
    // stage, it's true; if it was Bo and he is still on that stage, it's false.
    return others.every(({ isPanelGroup }) => isPanelGroup) && mine.some(({ id }) => this.#wereApart.includes(id));
  }

  /** Keeps what only my group saw from coming back, as everybody would see it now. */
  #endKept() {
    if (this.#camera.ME_privateVideo && this.#camera.ownCamera.isWanted) this.#endMerged(ProducerKind.Webcam);
    // `dropKept` comes second on purpose: it's called for a private screen alone, so a public one
    // can still be resumed.
    if (this.#share.ME_privateScreenShare && this.#share.dropKept()) this.#endMerged(ProducerKind.ShareScreen);
  }

  #endMerged(kind: ProducerKind) {
    const isCamera = kind === ProducerKind.Webcam;
    // Not awaited, so the toast shows at once and a failure goes to the session's handler.
    const ended = isCamera ? this.#camera.disableWebcam() : this.#share.disableShare();
    ended.catch((error: unknown) => this.#session.handleError(error));
    const what = isCamera ? "Your camera is off" : "Your screen is no longer shared";
    this.#toast.toast(`${what}: only your group saw it, and now everybody is in one group.`, ToastKind.Info, 8000);
  }

  /** Shows my video to everybody or only to my group. The first is always allowed. */
  async privateVideoStatusCheckBoxChange(force: boolean, mode: boolean) {
    const { ME_me: me } = this.#session;
    // Going public passes whatever the host allows. Going private needs the permission or `force`:
    // with `force` false, `mode` true and no permission, it returns without a request.
    if (!me || !(force || !mode || this.Event_isPrivateVideoEnabled)) return;
    // If the room refuses, this throws and the flag below keeps its value.
    await this.#socket.request("peerPublicPrivateVideoModeChanged", { peerId: me.id, mode });
    me.isProducingPrivateVideo = mode;
  }

  async privateScreenShareStatusCheckBoxChange(force: boolean, mode: boolean) {
    const { ME_me: me } = this.#session;
    if (!me || !(force || !mode || this.Event_isPrivateScreenShareEnabled)) return;
    await this.#socket.request("peerPublicPrivateScreenShareModeChanged", { peerId: me.id, mode });
    me.isProducingPrivateShareScreen = mode;
  }

  /**
   * Without breakout rooms the switch does nothing. `setPrivateVideoFeatureStatus` has no such
   * check of its own.
   */
  async privateVideoFeatureToggle(on: boolean) {
    if (this.#list.Event_isBreakoutRoomEnabled) await this.setPrivateVideoFeatureStatus(on);
  }

  async privateScreenShareFeatureToggle(on: boolean) {
    if (this.#list.Event_isBreakoutRoomEnabled) await this.setPrivateScreenShareFeatureStatus(on);
  }

  async setPrivateVideoFeatureStatus(status: boolean) {
    await this.#socket.request("setPrivateVideoFeatureStatus", { status });
    this.Event_isPrivateVideoEnabled = status;
    // The host's own private camera is subject to the new rule too, and is asked about in words
    // that fit them.
    if (!status) await this.#endPrivateVideo("You have disabled private video share");
  }

  async setPrivateScreenShareFeatureStatus(status: boolean) {
    await this.#socket.request("setPrivateScreenShareFeatureStatus", { status });
    this.Event_isPrivateScreenShareEnabled = status;
    if (!status) await this.#endPrivateScreen("You have disabled private screen share");
  }

  /** Shows everything to everybody again when there are no groups any more. */
  async endWithGroups(headerMessage: string) {
    // Both permissions go first, without a request. The two questions then follow one after the
    // other, so their dialogs don't lie on top of each other.
    this.Event_isPrivateVideoEnabled = this.Event_isPrivateScreenShareEnabled = false;
    await this.#endPrivateVideo(headerMessage);
    await this.#endPrivateScreen(headerMessage);
  }

  async #endPrivateVideo(headerMessage: string) {
    if (!this.#camera.ME_privateVideo) return;
    // Read before the dialog, as the room may switch the camera off while the question is open.
    const wasOn = this.#camera.ownCamera.isWanted;
    const goesOn =
      !wasOn ||
      (await asks(this.#session.dialog, {
        headerMessage,
        descriptionMessage: "Your video will be visible to everyone.",
        yesOptionMessage: "Continue Video",
        noOptionMessage: "Disable Video",
      }));
    // Comes before the change to public, so that after a no the video isn't opened to everybody
    // first.
    if (!goesOn) await this.#camera.disableWebcam().catch((error: unknown) => this.#session.handleError(error));
    await this.privateVideoStatusCheckBoxChange(true, false);
    // A camera that was off before stays off.
    if (wasOn && goesOn) await this.#camera.enableWebcam(); // the room has ended it if the answer came late
  }

  async #endPrivateScreen(headerMessage: string) {
    if (!this.#share.ME_privateScreenShare) return;
    // If nothing is shared there is nothing to ask, and just the mode changes.
    const goesOn =
      !this.#share.ME_shareState ||
      (await asks(this.#session.dialog, {
        headerMessage,
        descriptionMessage: "Your screen share will be visible to everyone.",
        yesOptionMessage: "Continue Screen Share",
        noOptionMessage: "Disable Screen Share",
      }));
    // If stopping the share fails, this throws and the mode stays private.
    if (!goesOn) await this.#share.disableShare();
    await this.privateScreenShareStatusCheckBoxChange(true, false);
  }
}
