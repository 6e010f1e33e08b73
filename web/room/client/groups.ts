import { inject, NgZone, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { followGroups } from "../../../protocol/room/group-news.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { mayOpenGroup } from "../../../protocol/room/groups.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { GroupList } from "./group-list.ts";
import { Microphone } from "./microphone.ts";
import { Notices } from "./notices.ts";
import { Presentation } from "./presentation.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import { newShortId } from "./short-id.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";

/** Milliseconds between two rings: a hall that arrives rings once, and again while people wait. */
const ringPause = 60_000;

/** Moving between groups. A refused request changes nothing. */
@Service()
export class Groups implements Topic {
  readonly #session = inject(RoomSession);
  readonly #view = inject(View);
  readonly #list = inject(GroupList);
  readonly #presentation = inject(Presentation);
  readonly #notices = inject(Notices);
  readonly #microphone = inject(Microphone);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);
  /** People who waited when the list last came. A host who has closed the panel isn't told of them again. */
  #waiting = new Set<string>();
  #rangAt = -Infinity;
  #isToRing = false;
  #refreshing: Promise<void> | null = null;
  #isStale = false;

  readonly frequent = ["groupsChanged"] as const;

  readonly notifications = {
    groupsChanged: (news) => {
      if (news) this.#learn(followGroups(this.#list.GS_Groups, news));
      else this.#refreshSoon();
    },
    newPeer: () => {
      if (this.#list.ME_lockLobby && this.#session.isHostOrCoHost) this.#refreshSoon();
    },
    peerClosed: () => this.#followWaiting(),
  } satisfies NotificationHandlers;

  clear() {
    this.#waiting.clear();
    this.#isToRing = false; // it has ended when I left
  }

  async getAllGroups() {
    const reply = await this.#socket.requestUntilAnswered("getAllGroups");
    if (reply) this.#learn(reply.data);
  }

  async createGroup(isPanelGroup = false) {
    const { GS_Groups, GS_myGroupId, groupRules } = this.#list;
    if ((GS_myGroupId && !isPanelGroup) || !mayOpenGroup(groupRules, GS_Groups, isPanelGroup)) return;
    this.moved(await this.#socket.request("createGroup", { id: newShortId(), isPanelGroup }));
  }

  async joinGroup(groupId: string) {
    if (!groupId || (!this.#list.areGroupsInUse && this.#list.GS_Groups.length > 1)) return;
    this.moved(await this.#socket.request("joinGroup", { id: groupId }));
  }

  async changeGroup(groupId: string) {
    const { GS_myGroupId: myGid, areGroupsInUse } = this.#list;
    if (!groupId || !myGid || !areGroupsInUse) return;
    this.moved(await this.#socket.request("changeGroup", { myGid, newGid: groupId }));
  }

  async leaveAndCreateGroup() {
    const { GS_myGroupId: myGid, areGroupsInUse } = this.#list;
    if (!myGid || !areGroupsInUse) return;
    this.moved(await this.#socket.request("leaveAndCreateGroup", { myGid, newGid: newShortId() }));
  }

  /** Goes back to the lobby. */
  async leaveGroup() {
    const { GS_myGroupId: id } = this.#list;
    if (id) this.moved(await this.#socket.request("leaveGroup", { id }));
  }

  async gotoStage() {
    const [stage] = this.#list.GS_panelGroups;
    await (stage ? this.joinGroup(stage.id) : this.createGroup(true));
  }

  async addPeerToNewGroundGroup(peerId: string) {
    await this.#place(peerId, newShortId());
  }

  async addPeerToStageGroup(peerId: string) {
    const [stage] = this.#list.GS_panelGroups;
    await this.#place(peerId, stage?.id ?? newShortId(), !stage);
    this.#view.hearersChanged.next();
  }

  /** Lets people in, into my group. */
  async addPeerToMyGroup(...peerIds: string[]) {
    const { GS_myGroupId } = this.#list;
    if (GS_myGroupId) await this.#letIn(GS_myGroupId, peerIds);
  }

  /** Lets people in, each into a group of their own. */
  async addPeersApart(...peerIds: string[]) {
    await this.#letIn(null, peerIds);
  }

  async setGroupAnonymousStatus(id: string, status: boolean) {
    if (!this.#session.isHostOrCoHost) return;
    this.#take(await this.#socket.request("setGroupAnonymousStatus", { id, status }));
  }

  async changeGroupName(id: string, name: string) {
    this.#take(await this.#socket.request("changeGroupName", { id, name }));
  }

  async #place(peerId: string, gId: string, isPanelGroup = false) {
    if (!peerId) return;
    this.#take(await this.#socket.request("addPeerToGroup", { gId, peerId, isPanelGroup }));
    this.#followWaiting();
    this.#followUp();
  }

  async #letIn(gId: string | null, peerIds: string[]) {
    if (!peerIds.length) return;
    this.#take(await this.#socket.request("addPeersToGroup", { gId, peerIds }));
    this.#followWaiting();
    this.#followUp();
  }

  /** Loads the list again, once for several changes, and redraws the page then. */
  #refreshSoon() {
    this.#isStale = true;
    this.#refreshing ??= this.#zone.run(() => this.#refresh()).finally(() => (this.#refreshing = null));
  }

  async #refresh() {
    while (this.#isStale) {
      this.#isStale = false;
      await this.getAllGroups();
    }
  }

  /** Tells hosts of new people in the lobby, and closes its panel when nobody waits any more. */
  #followWaiting() {
    const { GS_nonGroupedPeers, GS_myGroupId, ME_lockLobby } = this.#list;
    const waiting = new Set(GS_nonGroupedPeers.map(({ id }) => id));
    const isNews = [...waiting].some((id) => !this.#waiting.has(id));
    const isOver = waiting.size === 0 && this.#waiting.size > 0;
    this.#waiting = waiting;
    const { ME_me: me, isHostOrCoHost } = this.#session;
    if (isNews && ME_lockLobby && isHostOrCoHost) {
      this.#view.knock(me?.isCricketStudioBroadcaster ?? false);
      if (document.fullscreenElement || this.#view.ME_fullScreenPeer) this.#tellInFullScreen();
      else this.#toast.say(this.#list.knockText);
      this.#ring();
    }
    if (isOver && GS_myGroupId !== null) this.#view.foldLobby();
  }

  /** Tells who waits over what fills the screen, as that covers the lobby. */
  #tellInFullScreen() {
    this.#toast.toast(`${escapeMarkup(this.#list.knockText)}. Press to open it.`, ToastKind.Info, 15_000, () => {
      if (document.fullscreenElement) void document.exitFullscreen();
      this.#view.ME_fullScreenPeer = null; // some phones have no full screen, and show somebody over the whole page
      this.#view.ME_expandLobby = true;
    });
  }

  /** Rings for a host who looks elsewhere. */
  #ring() {
    const pause = this.#rangAt + ringPause - performance.now();
    if (pause <= 0) {
      this.#rangAt = performance.now();
      this.#notices.playNotificationAudio();
      this.#toast.notifySystem("Vimo", this.#list.knockText);
    } else if (!this.#isToRing) {
      this.#isToRing = true;
      this.#stay.after(pause, () => {
        this.#isToRing = false;
        if (this.#waiting.size) this.#ring();
      });
    }
  }

  /** Takes in what others have changed. */
  #learn(groups: GroupRecord[]) {
    const isToldByRole = this.#session.Event_mode === EventKind.Webinar;
    this.#take(groups, isToldByRole ? undefined : (text) => this.#toast.toast(text, ToastKind.Info, 6000));
    this.#followWaiting();
    this.#stay.after(1000, () => this.#list.announceChange());
  }

  #take(groups: GroupRecord[], tell = (text: string) => this.#toast.say(text)) {
    const { GS_isMeInPanelGroup: wasOnStage, GS_myGroupId: former } = this.#list;
    this.#list.GS_Groups = groups;
    this.#list.updateGroupsDetails();
    if (former && former !== this.#list.GS_myGroupId) this.#notices.settleRequestsTo(former);
    const isOnStage = this.#list.GS_isMeInPanelGroup;
    if (wasOnStage && !isOnStage) void this.#presentation.endPresentation();
    if (isOnStage !== wasOnStage) tell(isOnStage ? this.#onStage : "You are off the stage.");
  }

  /** What to tell somebody who comes onto the stage. In a studio, whoever makes the programme decides who is heard. */
  get #onStage() {
    if (this.#session.Event_mode === EventKind.Studio) return "You are on the stage.";
    const isOn = this.#microphone.ME_audioUnmute;
    return `You are on the stage. ${isOn ? "Everybody hears you." : "Unmute, and everybody hears you."}`;
  }

  /** Takes in what I have changed. */
  moved(groups: GroupRecord[]) {
    this.#take(groups);
    this.#view.hearersChanged.next();
    this.#followUp();
  }

  #followUp() {
    this.#list.announceChange();
  }
}
