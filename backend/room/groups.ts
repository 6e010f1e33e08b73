import * as v from "valibot";
import { demoEventNumber } from "../../protocol/demo-event.ts";
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import { eventKinds } from "../../protocol/event-kinds.ts";
import { groupRecord, type GroupRecord } from "../../protocol/room/group-record.ts";
import { type groups, mayBeApart, mayOpenGroup } from "../../protocol/room/groups.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { isOutside, isPanelist } from "../../protocol/room/rules.ts";
import { isInvited } from "../events/event-rights.ts";
import { Listeners } from "../listeners.ts";
import { GroupList } from "./group-list.ts";
import { GroupTelling } from "./group-telling.ts";
import { JoinRequests } from "./join-requests.ts";
import { hosts, inside, type Member, outsideToo, personKeyOf } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

const formerGroups = v.optional(v.record(v.string(), groupRecord), {});

/** Breakout groups, the stage, and the lobby where people wait for admission. */
export class Groups implements Topic {
  readonly list = new GroupList();
  /** Called when people changed places or the lobby its lock, and with it who may receive what. */
  readonly moved = new Listeners();
  readonly #room: Room;
  readonly #joinRequests: JoinRequests;
  readonly #telling: GroupTelling;
  readonly #formerGroups = new Map<string, GroupRecord>();
  /** What hosts allow. */
  readonly features = {
    isBreakoutRoomEnabled: false,
    isLockUnlockGroupEnabled: true,
    isPrivateVideoEnabled: true,
    isPrivateScreenShareEnabled: true,
    lockLobby: false,
  };

  constructor(room: Room) {
    this.#room = room;
    this.features.lockLobby = isOn(room.event.lockLobby) && this.#kind.hasLobby; // otherwise nobody could let them in
    // Studios have no switch for groups, and the demo meeting no host who could press it.
    this.features.isBreakoutRoomEnabled = room.mode === EventKind.Studio || room.event.eventNumber === demoEventNumber;
    this.#joinRequests = new JoinRequests(room, this.list, (me, person, group) => {
      if (hosts(me)) return;
      this.#expectInside(person);
      this.#expectFree(person);
      if (group.isPanelGroup) this.#expectMayStage(person);
    });
    room.isWaiting = (member) => this.isWaiting(member);
    this.#telling = new GroupTelling(room, this.list);
    room.arrived.add((member) => this.#welcome(member));
    for (const back of [room.arrived, room.returned]) back.add((member) => this.#joinRequests.askAgain(member));
    room.forgotten.add(({ id }) => this.#formerGroups.delete(id));
    room.kindChanged.add((before, me) => this.#followKind(before, me));
    room.left.add((member) => {
      const group = this.list.of(member.id);
      if (!group) return;
      this.#formerGroups.set(member.id, group);
      this.list.remove(member.id);
      this.#tellMoves();
    });
  }

  readonly rights = {
    getAllGroups: outsideToo,
    createGroup: inside,
    joinGroup: inside,
    changeGroup: inside,
    leaveAndCreateGroup: inside,
    leaveGroup: inside,
    addPeerToGroup: hosts,
    addPeersToGroup: hosts,
    setGroupLockStatus: inside,
    setGroupAnonymousStatus: hosts,
    changeGroupName: inside,
    requestToJoinGroup: inside,
    cancelJoinRequest: outsideToo,
    getNotificationStatus: outsideToo,
    acceptGroupJoinRequest: inside,
    declineGroupJoinRequest: inside,
    joinGroupInvitation: inside,
    cancelJoinGroupInvitation: outsideToo,
    acceptJoinGroupInvitation: outsideToo,
    declineJoinGroupInvitation: outsideToo,
  } satisfies Rights<typeof groups.requests>;

  readonly isToldOutside = true;

  readonly changesNothing = ["getAllGroups", "getNotificationStatus"] satisfies (keyof typeof groups.requests)[];

  readonly requests = {
    getAllGroups: (me) => {
      this.#room.catchUp(me);
      return this.#telling.listFor(me);
    },
    createGroup: (me, { id, isPanelGroup = false }) => {
      this.#expectMayMove(me);
      this.#expectRoomForGroup(isPanelGroup);
      return this.#create(me, id, isPanelGroup, me);
    },
    joinGroup: (me, { id }) => {
      this.#expectMayMove(me);
      if (!this.#mayBeApart && this.list.records.length > 1) refuse("Groups are switched off.", "GROUPS_OFF");
      return this.#join(me, id);
    },
    changeGroup: (me, { newGid }) => {
      this.#expectMayMove(me);
      if (!this.#mayBeApart) refuse("Groups are switched off.", "GROUPS_OFF");
      return this.#join(me, newGid);
    },
    leaveAndCreateGroup: (me, { newGid }) => {
      this.#expectMayMove(me);
      if (!this.#mayBeApart) refuse("Groups are switched off.", "GROUPS_OFF");
      return this.#create(me, newGid, false, me);
    },
    leaveGroup: (me) => {
      this.#expectMayMove(me);
      if (!this.list.of(me.id)) return this.#telling.listFor(me);
      this.list.remove(me.id);
      return this.#tellMoves(me);
    },
    addPeerToGroup: (me, { gId, peerId, isPanelGroup = false }) => {
      const person = this.#room.person(peerId);
      const group = this.list.get(gId);
      if (!group) return this.#create(person, gId, isPanelGroup, me);
      return this.#move(person, group, me);
    },
    addPeersToGroup: (me, { gId, peerIds }) => {
      const group = gId === null ? null : this.#group(gId);
      // Some have left meanwhile, or another host has let them in.
      const waiting = peerIds.flatMap((id) => (this.list.of(id) ? [] : (this.#room.members.get(id) ?? [])));
      if (group) for (const person of waiting) this.list.move(person.id, group);
      else {
        // People who are let in on their own go back to their former group.
        const former = this.#formerPlaces();
        const apart = waiting.filter((person) => !this.#returnOnNewPage(person, former));
        const names = this.list.freeNames();
        for (const person of apart) this.list.create(newGroupId(), person.id, false, names);
      }
      return this.#tellMoves(me);
    },
    setGroupLockStatus: (me, { id, lockStatus }) => {
      const group = this.#group(id);
      this.#expectMember(me, group);
      if (lockStatus && !this.#mayBeApart) refuse("Groups are switched off.", "GROUPS_OFF");
      if (lockStatus && !this.features.isLockUnlockGroupEnabled)
        refuse("The host has switched off the locking of groups.", "LOCKING_OFF");
      group.lockStatus = lockStatus;
      this.#room.tellEach(
        group.peers.filter((peer) => peer !== me.id),
        "simpleGroupNotification",
        {
          notificationID: `lock_${group.id}_${String(Date.now())}`,
          message: `${me.name} has ${lockStatus ? "locked" : "unlocked"} the group.`,
          bLockStatusRelatedNotification: true,
        },
      );
      return this.#tellMoves(me);
    },
    setGroupAnonymousStatus: (me, { id, status }) => {
      this.#group(id).isAnonymous = status;
      return this.#tellMoves(me);
    },
    changeGroupName: (me, { id, name }) => {
      const group = this.#group(id);
      this.#expectMember(me, group);
      group.name = name;
      return this.#tellMoves(me);
    },
    requestToJoinGroup: (me, question) => {
      this.#expectMayMove(me);
      if (!hosts(me)) return this.#joinRequests.request(me, question);
      this.#joinRequests.admit(me, question); // no lock keeps them out
      this.#tellMoves(me);
    },
    cancelJoinRequest: (me, question) => this.#joinRequests.withdrawRequest(me, question),
    getNotificationStatus: (_me, { notificationID }) => this.#joinRequests.has(notificationID),
    acceptGroupJoinRequest: (me, question) => {
      if (this.#joinRequests.isDone(me, question)) return this.#telling.listFor(me);
      this.#joinRequests.answerRequest(me, question, true);
      return this.#tellMoves(me);
    },
    declineGroupJoinRequest: (me, question) => this.#joinRequests.answerRequest(me, question, false),
    joinGroupInvitation: (me, invitation) => {
      this.#expectGroups(me);
      if (!hosts(me)) this.#expectInside(this.#room.person(invitation.destPeerId));
      this.#joinRequests.invite(me, invitation);
    },
    cancelJoinGroupInvitation: (me, invitation) => this.#joinRequests.withdrawInvitation(me, invitation),
    acceptJoinGroupInvitation: (me, question) => {
      if (this.#joinRequests.isDone(me, question)) return this.#telling.listFor(me);
      this.#joinRequests.answerInvitation(me, question, true);
      return this.#tellMoves(me);
    },
    declineJoinGroupInvitation: (me, question) => {
      this.#joinRequests.answerInvitation(me, question, false);
    },
  } satisfies Handlers<typeof groups.requests, Member>;

  /** Whether somebody is outside a locked lobby's door, or was when last seen. They neither hear nor see the others. */
  isWaiting(member: Member) {
    return !member.isViewer && isOutside(member.record, this.#placeOf(member), this.features.lockLobby);
  }

  /** The group that somebody is in, or was when last seen. */
  #placeOf({ id }: Member) {
    return (this.list.of(id) ?? this.#formerGroups.get(id))?.id ?? null;
  }

  /** Whether somebody may watch without a place. Past a locked lobby only the invited and those who were inside may. */
  mayOnlyWatch(member: Member) {
    const { event, knownPeople } = this.#room;
    const { userId } = member.identity;
    const wasInside = (one: Member) =>
      (one.id === member.id || (userId !== null && one.identity.userId === userId)) &&
      (one.isViewer || this.#placeOf(one) !== null);
    return (
      !this.features.lockLobby || hosts(member) || isInvited(event, member.identity) || knownPeople.some(wasInside)
    );
  }

  areTogether(one: Member, other: Member) {
    return this.list.of(one.id)?.peers.includes(other.id) ?? false;
  }

  /** Brings somebody onto the stage, or off it into a group. */
  bring(member: Member, toStage: boolean) {
    if (!toStage) this.list.remove(member.id);
    this.#place(member, toStage);
    this.#tellMoves();
  }

  #place(member: Member, toStage: boolean) {
    const { stage, ground } = this.list;
    const target = toStage ? stage : ground[0];
    if (target) this.list.move(member.id, target);
    else this.list.create(newGroupId(), member.id, toStage);
  }

  /** Brings somebody from a group with others into one of their own. Answers which one they left. */
  part(member: Member) {
    const group = this.list.of(member.id);
    if (group?.peers.length === 1) return null;
    this.list.create(newGroupId(), member.id);
    this.#tellMoves();
    return group?.id ?? null;
  }

  /**
   * Brings people back who still stand alone, or are away: by their ids, into the groups that they left, or into an open one
   * where that is gone.
   */
  bringBack(left: Readonly<Record<string, string>>) {
    for (const [peerId, groupId] of Object.entries(left)) {
      const own = this.list.of(peerId);
      const group = this.list.get(groupId) ?? this.list.ground.find((other) => other !== own && !other.lockStatus);
      if (!group || (own && own.peers.length > 1)) continue;
      if (this.#room.members.has(peerId)) this.list.move(peerId, group);
      else this.#formerGroups.set(peerId, group);
    }
    this.#tellMoves();
  }

  /** Brings everybody into the group of `peerId`. */
  merge(peerId: string) {
    this.list.merge(peerId);
    this.#tellMoves();
  }

  unlock() {
    this.list.unlock();
    this.#tellMoves();
  }

  /** Brings everybody in from the lobby. */
  placeAllInGroups() {
    const former = this.#formerPlaces();
    const waiting = this.#room.people.filter(({ id }) => !this.list.of(id));
    for (const member of waiting) this.#placeInGroup(member, former);
    this.#tellMoves();
  }

  /** Follows another kind of event: the stage is filled anew, and people without groups come together. */
  #followKind(before: EventKind, me: Member) {
    const { mode, members } = this.#room;
    const keepsGroups = before === EventKind.WatchParty && this.list.ground.length > 1 && !this.#mayBeApart;
    this.list.endStage();
    for (const group of this.#formerGroups.values()) group.isPanelGroup = false;
    if ((keepsGroups || mode === EventKind.Studio) && !this.features.isBreakoutRoomEnabled) {
      this.features.isBreakoutRoomEnabled = true;
      this.#room.tellEverybody(() => true, "breakoutRoomStatusChanged", { status: true });
    }
    if (!this.#mayBeApart) this.list.merge(me.id);
    for (const person of this.#room.knownPeople) {
      const begins = this.#beginsOnStage(person) || (mode === EventKind.Conference && person === me);
      if (!begins || person.isViewer) continue;
      if (members.has(person.id)) this.#place(person, true);
      else this.#formerGroups.delete(person.id); // so that they come back onto it
    }
    this.#tellMoves();
  }

  snapshot(me?: Member): RoomSnapshot {
    return { groups: me ? this.#telling.listFor(me) : this.list.records, ...this.features };
  }

  /** The former groups of people who are away. */
  keep(): v.InferInput<typeof formerGroups> {
    const kept = this.#room.keptPeople.flatMap(({ id }): [string, GroupRecord][] => {
      const group = this.#formerGroups.get(id);
      return group ? [[id, { ...group, peers: [] }]] : [];
    });
    return Object.fromEntries(kept);
  }

  restore(snapshot: RoomSnapshot, before: unknown) {
    this.list.records = snapshot.groups ?? [];
    for (const [id, group] of Object.entries(v.parse(formerGroups, before)))
      this.#formerGroups.set(id, this.list.get(group.id) ?? group);
    Object.assign(this.features, restored(this.features, snapshot));
    this.#telling.begin();
  }

  get #kind() {
    return eventKinds[this.#room.mode];
  }

  get #rules() {
    return { mode: this.#room.mode, isBreakoutRoomEnabled: this.features.isBreakoutRoomEnabled };
  }

  get #mayBeApart() {
    return mayBeApart(this.#rules);
  }

  /** Whether roles decide who is in which group. */
  get #areAssigned() {
    return this.#kind.groups === "assigned";
  }

  #welcome(member: Member) {
    if (member.isViewer) return;
    const formerGroup = this.#areAssigned ? undefined : this.#formerGroups.get(member.id);
    this.#formerGroups.delete(member.id);
    const waits = this.isWaiting(member) && !this.#beginsOnStage(member);
    if (this.list.of(member.id) || (!formerGroup && waits)) return;
    if (!this.#return(member, formerGroup)) this.#placeInGroup(member);
    this.#tellMoves();
  }

  /** Brings somebody back into their former group, if that is still possible. */
  #return(member: Member, former: GroupRecord | undefined) {
    if (!former) return false;
    former.lockStatus &&= this.features.isLockUnlockGroupEnabled;
    const standing = former.isPanelGroup ? this.list.stage : this.list.get(former.id);
    const mayReopen = former.isPanelGroup ? this.#kind.stage !== null : this.#mayBeApart;
    const mayReturn = standing ? hosts(member) || this.#takesNewcomers(standing) : mayReopen;
    if (mayReturn) this.list.rejoin(member.id, standing ?? former);
    return mayReturn;
  }

  /** The same for a new page of somebody who has left: it passes no lock, and doesn't come onto the stage. */
  #returnOnNewPage(member: Member, former = this.#formerPlaces()) {
    return this.#return(member, former.get(personKeyOf(member)));
  }

  /** Former groups by `personKeyOf`. To bring many back, ask once. */
  #formerPlaces() {
    const places = new Map<string, GroupRecord>();
    if (this.#areAssigned) return places;
    for (const [id, group] of this.#formerGroups) {
      const page = this.#room.knownPerson(id);
      if (page && !group.isPanelGroup && !group.lockStatus) places.set(personKeyOf(page), group);
    }
    return places;
  }

  #placeInGroup(member: Member, former = this.#formerPlaces()) {
    if (this.#returnOnNewPage(member, former)) return;
    const isOnStage = this.#beginsOnStage(member);
    const open = this.list.ground.find((group) => !group.lockStatus && this.#takesNewcomers(group));
    // A conference gives each of its audience a group while the host speaks from the stage.
    const standsApart = this.#room.mode === EventKind.Conference && this.list.stage !== undefined;
    const group = isOnStage ? this.list.stage : standsApart ? undefined : open;
    if (group) this.list.move(member.id, group);
    else this.list.create(newGroupId(), member.id, isOnStage);
  }

  #beginsOnStage({ record }: Member) {
    return this.#kind.beginsOnStage.some((role) => record[role]);
  }

  /** Whether newcomers may join this group. While a trivia game runs, its host is alone. */
  #takesNewcomers({ peers }: GroupRecord) {
    return !this.#room.game || !peers.some((peerId) => this.#room.members.get(peerId)?.record.isTriviaHost);
  }

  #create(person: Member, id: string, isPanelGroup: boolean, me: Member) {
    if (isPanelGroup) this.#expectMayStage(me);
    if (isPanelGroup && this.list.stage) return this.#move(person, this.list.stage, me); // another host has just opened it
    if (this.list.get(id)) refuse("This group exists already.", "GROUP_EXISTS");
    this.list.create(id, person.id, isPanelGroup);
    return this.#tellMoves(me);
  }

  #join(me: Member, id: string) {
    const group = this.#group(id);
    if (group.isPanelGroup) this.#expectMayStage(me);
    if (group.lockStatus && !group.peers.includes(me.id) && !hosts(me))
      refuse(`${group.name} is locked.`, "GROUP_LOCKED");
    return group.peers.includes(me.id) ? this.#telling.listFor(me) : this.#move(me, group, me);
  }

  #move(person: Member, group: GroupRecord, me: Member) {
    this.list.move(person.id, group);
    return this.#tellMoves(me);
  }

  #tellMoves(me?: Member) {
    for (const member of this.#room.members.values()) {
      const groupId = this.list.of(member.id)?.id ?? null;
      if (member.record.iGroupId === groupId) continue;
      member.record.iGroupId = groupId;
      this.#joinRequests.endQuestionsTo(member);
    }
    this.moved.call();
    this.#telling.tellMoves();
    return me ? this.#telling.listFor(me) : this.list.records;
  }

  #group(id: string) {
    return this.list.get(id) ?? refuse("This group no longer exists.", "GROUP_GONE");
  }

  #expectMayMove(me: Member) {
    this.#expectGroups(me);
    this.#expectFree(me);
  }

  #expectGroups(me: Member) {
    if (this.#areAssigned && !hosts(me)) refuse("In a webinar the host decides who stands where.", "NOT_ALLOWED");
  }

  /** Refuses people who wait outside, even if they were asked before the lobby was locked. */
  #expectInside(person: Member) {
    if (this.isWaiting(person)) refuse("Only hosts can let people in from the lobby.", "NOT_ALLOWED");
  }

  #expectFree(member: Member) {
    if (this.#room.game?.holds(member)) refuse("Trivia is running: everybody stays in their group.", "TRIVIA");
  }

  #expectRoomForGroup(isPanelGroup: boolean) {
    if (!mayOpenGroup(this.#rules, this.list.records, isPanelGroup)) refuse("Groups are switched off.", "GROUPS_OFF");
  }

  #expectMayStage({ record }: Member) {
    if (!isPanelist(record) && !record.isStudioActor && !record.isCricketStudioBroadcaster)
      refuse("Only hosts can bring you onto the stage.", "NOT_ALLOWED");
  }

  #expectMember(me: Member, group: GroupRecord) {
    this.#expectGroups(me);
    if (!hosts(me) && !group.peers.includes(me.id)) refuse("You are not in this group.", "NOT_ALLOWED");
  }
}

const newGroupId = () => Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36)).join("");
