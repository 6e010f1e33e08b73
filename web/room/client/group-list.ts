import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind, isOn } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import { mayBeApart } from "../../../protocol/room/groups.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { isOutside } from "../../../protocol/room/rules.ts";
import { Peers } from "./peers.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

class GroupListFields {
  /** The room's groups, only replaced by its answers. Everything below follows from them. */
  GS_Groups: GroupRecord[] = [];
  GS_myGroupId: string | null = null;
  GS_myGroupPeers: PeerRecord[] = [];
  GS_otherGroups: GroupRecord[] = [];
  GS_panelGroups: GroupRecord[] = [];
  GS_panelGroupPeers: PeerRecord[] = [];
  GS_nonPanelGroupPeers: PeerRecord[] = [];
  GS_groupedPeers: PeerRecord[] = [];
  /** The people who wait in the lobby. */
  GS_nonGroupedPeers: PeerRecord[] = [];
  GS_isMeInPanelGroup = false;
  GS_triviahostGroupId: string | null = null;

  Event_isBreakoutRoomEnabled = false;
  Event_isLockUnlockGroupEnabled = true;
  ME_lockLobby = false;
}

/** Who is in which group, on the stage, or in the lobby. */
@Service()
export class GroupList extends GroupListFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);

  /** Emits when layouts that depend on the groups have to start again. */
  readonly GS_groupChangeObserver = new Subject<void>();
  /** Emits when anything about the groups may be new: who is where, or a name. */
  readonly updated = new Subject<void>();

  readonly notifications = {
    newPeer: () => this.updateGroupsDetails(),
    peerClosed: () => this.updateGroupsDetails(),
    updateLockLobbyStatus: (locked) => {
      this.ME_lockLobby = locked;
    },
  } satisfies NotificationHandlers;

  applySnapshot(snapshot: RoomSnapshot) {
    this.Event_isBreakoutRoomEnabled = snapshot.isBreakoutRoomEnabled ?? false;
    this.Event_isLockUnlockGroupEnabled = snapshot.isLockUnlockGroupEnabled ?? true;
    this.ME_lockLobby = snapshot.lockLobby ?? isOn(this.#session.ME_event?.lockLobby);
    this.GS_Groups = snapshot.groups ?? [];
    this.updateGroupsDetails();
  }

  get knockText() {
    const [first, ...others] = this.GS_nonGroupedPeers;
    return `${first?.displayName ?? ""} ${others.length ? `and ${String(others.length)} more are` : "is"} waiting in the lobby`;
  }

  /** Forgets the groups. Somebody who waits outside a locked lobby still does without a connection. */
  clear() {
    const waits = !this.isAdmitted;
    this.GS_clearGroupDetails();
    this.ME_lockLobby = waits;
  }

  forget() {
    this.ME_lockLobby = false;
  }

  GS_clearGroupDetails() {
    Object.assign(this, new GroupListFields());
  }

  /** Whether the room is open to me, and I don't wait in a locked lobby. */
  get isAdmitted() {
    return !isOutside(this.#session.ME_me, this.GS_myGroupId, this.ME_lockLobby);
  }

  /** Whether there may be several groups between which people walk. */
  get areGroupsInUse() {
    return mayBeApart(this.groupRules);
  }

  get groupRules() {
    return { mode: this.#session.Event_mode, isBreakoutRoomEnabled: this.Event_isBreakoutRoomEnabled };
  }

  groupOf(peerId: string) {
    return this.GS_Groups.find(({ peers }) => peers.includes(peerId));
  }

  updateGroupsDetails() {
    const me = this.#session.ME_me;
    const groupOfPeer = new Map(this.GS_Groups.flatMap((group) => group.peers.map((peerId) => [peerId, group])));
    const mine = me ? groupOfPeer.get(me.id) : undefined;
    const all = this.#peers.PS_peers;
    const known = new Map(all.map((peer) => [peer.id, peer]));
    for (const peer of all) peer.iGroupId = groupOfPeer.get(peer.id)?.id ?? null;

    this.GS_myGroupId = mine?.id ?? null;
    this.GS_myGroupPeers = (mine?.peers ?? []).flatMap((peerId) => known.get(peerId) ?? []);
    this.GS_otherGroups = this.GS_Groups.filter((group) => group !== mine);
    this.GS_panelGroups = this.GS_Groups.filter((group) => group.isPanelGroup);
    this.GS_groupedPeers = all.filter((peer) => groupOfPeer.has(peer.id));
    this.GS_nonGroupedPeers = all.filter((peer) => !groupOfPeer.has(peer.id));
    this.GS_panelGroupPeers = this.GS_groupedPeers.filter((peer) => groupOfPeer.get(peer.id)?.isPanelGroup);
    this.GS_nonPanelGroupPeers = this.GS_groupedPeers.filter((peer) => !groupOfPeer.get(peer.id)?.isPanelGroup);
    this.GS_isMeInPanelGroup = mine?.isPanelGroup ?? false;
    const triviaHostId = me?.isTriviaHost ? me.id : this.#peers.PS_triviaHostPeer?.id;
    this.GS_triviahostGroupId = this.#session.TS_isCampusTriviaMode
      ? null
      : (groupOfPeer.get(triviaHostId ?? "")?.id ?? null);
    this.updated.next();
  }

  /** Starts layouts again whose shape depends on the groups. */
  announceChange() {
    const isConference = this.#session.Event_mode === EventKind.Conference;
    if (isConference ? !this.Event_isBreakoutRoomEnabled : !this.GS_otherGroups.length)
      this.GS_groupChangeObserver.next();
  }
}
