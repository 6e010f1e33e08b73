/*
 * Keeps who is in which group and answers the requests that change it. A request passes the checks
 * of `GroupRules`, changes `list` directly or through `GroupPlaces` or `JoinRequests`, and then
 * ends in `#tellMoves`, which brings the people's records into line, calls the listeners and has
 * `GroupTelling` tell the clients. The list comes first and the records follow, so a method that
 * changes the list without calling `#tellMoves` leaves the two apart. The private helpers `#place`
 * and `#merge` leave that call to their callers, so that several changes can be told as one.
 * Events of the room, such as somebody leaving or another kind of event, take the same path.
 */
import * as v from "valibot";
import { EventKind } from "../../protocol/enumerations.ts";
import { eventKinds } from "../../protocol/event-kinds.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { groupFeatures } from "../../protocol/room/group-switches.ts";
import type { groups } from "../../protocol/room/groups.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { isOutside } from "../../protocol/room/rules.ts";
import { isInvited } from "../events/event-rights.ts";
import { Listeners } from "../listeners.ts";
import { GroupList, newGroupId } from "./group-list.ts";
import { GroupPlaces } from "./group-places.ts";
import { GroupRules } from "./group-rules.ts";
import { GroupTelling } from "./group-telling.ts";
import { JoinRequests } from "./join-requests.ts";
import { hosts, inside, type Member, outsideToo } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** Groups, the stage, and the lobby in which people wait until they are let in. */
export class Groups implements Topic {
  /**
   * Decides who is in which group. `iGroupId` in a person's record is only a copy, which
   * `#tellMoves` brings up to date.
   */
  readonly list = new GroupList();
  /** Called when people changed places or the lobby its lock, and with it who may receive what. */
  readonly moved = new Listeners();
  /** Called when several groups have become one, before anybody is told. */
  readonly merged = new Listeners();
  /** Called with whoever comes onto the stage. */
  readonly staged = new Listeners<[Member]>();
  readonly #room: Room;
  readonly #joinRequests: JoinRequests;
  readonly #telling: GroupTelling;
  readonly #rules: GroupRules;
  readonly #places: GroupPlaces;

  /**
   * The order counts: `list` is filled as a field before this body runs, and the rules must exist
   * before the places receive them.
   */
  constructor(room: Room) {
    this.#room = room;
    this.#rules = new GroupRules(room);
    this.#places = new GroupPlaces(room, this.list, this.#rules);
    // The check that `JoinRequests` is given. A host passes at once. For anybody else the person
    // who would move must be inside and free, and for a panel group must also be allowed on the
    // stage.
    this.#joinRequests = new JoinRequests(room, this.list, (me, person, group) => {
      if (hosts(me)) return;
      this.#rules.expectInside(person);
      this.#rules.expectFree(person);
      if (group.isPanelGroup) this.#rules.expectMayStage(person);
    });
    room.isWaiting = (member) => this.isWaiting(member);
    this.#telling = new GroupTelling(room, this.list);
    // Viewers get no place, and nobody is told unless `welcome` answers that something changed.
    room.arrived.add((member) => {
      if (!member.isViewer && this.#places.welcome(member)) this.#tellMoves();
    });
    for (const back of [room.arrived, room.returned]) back.add((member) => this.#joinRequests.askAgain(member));
    room.kindChanged.add((before, me) => this.#followKind(before, me));
    // The group is looked up before the removal, because afterwards the list no longer knows it.
    // It is kept in `former`, where `bringBack` can still replace it while the person is away.
    // Somebody who had no group leaves nothing behind.
    room.left.add((member) => {
      const group = this.list.of(member.id);
      if (!group) return;
      this.#places.former.set(member.id, group);
      this.list.remove(member.id);
      this.#tellMoves();
    });
  }

  /**
   * The coarse check by role. What depends on the groups, the locks or the kind of event is
   * checked in the handlers below. Somebody waiting in the lobby can still read the list,
   * withdraw, and answer an invitation.
   */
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

  /**
   * `satisfies` makes a name that isn't one of the requests a compile error.
   */
  readonly changesNothing = ["getAllGroups", "getNotificationStatus"] satisfies (keyof typeof groups.requests)[];

  readonly requests = {
    getAllGroups: (me) => {
      this.#room.catchUp(me);
      return this.#telling.listFor(me);
    },
    createGroup: (me, { id, isPanelGroup = false }) => {
      this.#rules.expectMayMove(me);
      this.#rules.expectRoomForGroup(this.list.records, isPanelGroup);
      return this.#create(me, id, isPanelGroup, me);
    },
    // Joining the only group separates nobody, so the rule about being apart is asked only from
    // two groups on. `changeGroup` asks it regardless of the number.
    joinGroup: (me, { id }) => {
      this.#rules.expectMayMove(me);
      if (this.list.records.length > 1) this.#rules.expectMayBeApart();
      return this.#join(me, id);
    },
    changeGroup: (me, { newGid }) => {
      this.#rules.expectMayMove(me);
      this.#rules.expectMayBeApart();
      return this.#join(me, newGid);
    },
    leaveAndCreateGroup: (me, { newGid }) => {
      this.#rules.expectMayMove(me);
      this.#rules.expectMayBeApart();
      return this.#create(me, newGid, false, me);
    },
    // Leaving without being in a group is no error: the current list is the answer and nobody else
    // is told.
    leaveGroup: (me) => {
      this.#rules.expectMayMove(me);
      if (!this.list.of(me.id)) return this.#telling.listFor(me);
      this.list.remove(me.id);
      return this.#tellMoves(me);
    },
    // A group that doesn't exist yet is created under the given id, and `isPanelGroup` counts only
    // then. `person` is the one who moves, while `me` is the host whose rights are checked and who
    // gets the answer.
    addPeerToGroup: (me, { gId, peerId, isPanelGroup = false }) => {
      const person = this.#room.person(peerId);
      const group = this.list.get(gId);
      if (!group) return this.#create(person, gId, isPanelGroup, me);
      return this.#move(person, group, me);
    },
    // With a `gId` the people join that group, which must exist. With null each of them gets a new
    // group, unless `joinOwnPages` finds a place. Ids that are already in a group or no longer in
    // the room are dropped without an error.
    addPeersToGroup: (me, { gId, peerIds }) => {
      const group = gId === null ? null : this.list.existing(gId);
      // Some have left meanwhile, or another host has let them in.
      const waiting = peerIds.flatMap((id) => (this.list.of(id) ? [] : (this.#room.members.get(id) ?? [])));
      // Who is here on another page joins it. Who is let in alone also goes back to a group that they left.
      const places = this.#places.byPerson(group ? this.#room.people : undefined);
      // This filter also acts: `joinOwnPages` may place the person, and only those it didn't place
      // remain. If three wait, `gId` is null and one is placed here, two new groups follow.
      const newcomers = waiting.filter((person) => !this.#places.joinOwnPages(person, places));
      const names = this.list.freeNames();
      for (const { id } of newcomers)
        if (group) this.list.move(id, group);
        else this.list.create(newGroupId(), id, false, names);
      return this.#tellMoves(me);
    },
    // Only locking depends on the two switches. Unlocking stays possible after a host has turned
    // them off, or a group locked earlier could not be opened by its members.
    setGroupLockStatus: (me, { id, lockStatus }) => {
      const group = this.list.existing(id);
      this.#rules.expectMember(me, group);
      if (lockStatus) this.#rules.expectMayBeApart();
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
      this.list.existing(id).isAnonymous = status;
      return this.#tellMoves(me);
    },
    changeGroupName: (me, { id, name }) => {
      const group = this.list.existing(id);
      this.#rules.expectMember(me, group);
      group.name = name;
      return this.#tellMoves(me);
    },
    requestToJoinGroup: (me, question) => {
      this.#rules.expectMayMove(me);
      if (!hosts(me)) return this.#joinRequests.request(me, question);
      this.#joinRequests.admit(me, question); // no lock keeps them out
      this.#tellMoves(me);
    },
    cancelJoinRequest: (me, question) => this.#joinRequests.withdrawRequest(me, question),
    getNotificationStatus: (_me, { notificationID }) => this.#joinRequests.has(notificationID),
    // If the question is already settled, the answer is the current list and `answerRequest` isn't
    // called a second time. `acceptJoinGroupInvitation` does the same.
    acceptGroupJoinRequest: (me, question) => {
      if (this.#joinRequests.isDone(me, question)) return this.#telling.listFor(me);
      this.#joinRequests.answerRequest(me, question, true);
      return this.#tellMoves(me);
    },
    declineGroupJoinRequest: (me, question) => this.#joinRequests.answerRequest(me, question, false),
    // A host may also invite somebody who still waits in the lobby. Anybody else may invite only
    // people who are inside.
    joinGroupInvitation: (me, invitation) => {
      this.#rules.expectGroups(me);
      if (!hosts(me)) this.#rules.expectInside(this.#room.person(invitation.destPeerId));
      this.#rules.expectMayInvite(me, this.list.of(invitation.destPeerId));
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

  /** What hosts allow. */
  get features() {
    // `#followKind` and `restore` write into this object, so it must be the very one that the
    // rules read, not a copy.
    return this.#rules.features;
  }

  /** Whether somebody is outside a locked lobby's door, or was when last seen. They neither hear nor see the others. */
  isWaiting(member: Member) {
    return !member.isViewer && isOutside(member.record, this.#places.of(member), this.features.lockLobby);
  }

  /** Whether somebody may watch without a place. Past a locked lobby only the invited and those who were inside may. */
  mayOnlyWatch(member: Member) {
    const { event, knownPeople } = this.#room;
    const { userId } = member.identity;
    // Another page of the same user counts as well, but only with a known `userId`. Without the
    // null check, two people who both have null would pass for the same user.
    const wasInside = (one: Member) =>
      (one.id === member.id || (userId !== null && one.identity.userId === userId)) &&
      (one.isViewer || this.#places.of(one) !== null);
    return (
      !this.features.lockLobby || hosts(member) || isInvited(event, member.identity) || knownPeople.some(wasInside)
    );
  }

  /** Whether there may be several groups. Otherwise everybody reads what is written to one. */
  get mayBeApart() {
    return this.#rules.mayBeApart;
  }

  /**
   * Two people without a group are not together: `list.of` finds nothing for the first, and the
   * answer is false.
   */
  areTogether(one: Member, other: Member) {
    return this.list.of(one.id)?.peers.includes(other.id) ?? false;
  }

  /** Brings somebody onto the stage, or off it into a group. */
  bring(member: Member, toStage: boolean) {
    // Whoever leaves the stage is taken out before `#place` picks the first ground group, so that
    // it is picked without them.
    if (!toStage) this.list.remove(member.id);
    this.#place(member, toStage);
    this.#tellMoves();
  }

  /**
   * Uses the stage or the first ground group, and creates it if there is none. It tells nobody;
   * the caller does that once everybody is placed.
   */
  #place(member: Member, toStage: boolean) {
    const { stage, ground } = this.list;
    const target = toStage ? stage : ground[0];
    if (target) this.list.move(member.id, target);
    else this.list.create(newGroupId(), member.id, toStage);
  }

  /** Brings somebody from a group with others into one of their own. Answers which one they left. */
  part(member: Member) {
    const group = this.list.of(member.id);
    // Somebody already alone stays, and nothing is told. Null can also mean that they had no group
    // before: then 1 is compared with undefined, they get a group of their own, and there is no id
    // to give back.
    if (group?.peers.length === 1) return null;
    this.list.create(newGroupId(), member.id);
    this.#tellMoves();
    return group?.id ?? null;
  }

  /** Brings somebody who stands alone, or is away, into a group that they left, or into an open one if it is gone. */
  bringBack(member: Member, groupId: string) {
    const own = this.list.of(member.id);
    // The named group is taken even if it is locked. Only the substitute has to be open and
    // different from their own.
    const group = this.list.get(groupId) ?? this.list.ground.find((other) => other !== own && !other.lockStatus);
    if (!group) return;
    // For somebody away only the remembered group changes, so there is nothing to tell. Somebody
    // present moves only out of a group of one; with others around them, or without a group, they
    // stay where they are.
    if (!this.#room.members.has(member.id)) this.#places.former.set(member.id, group);
    else if (own?.peers.length === 1) {
      this.list.move(member.id, group);
      this.#tellMoves();
    }
  }

  /** Brings everybody into the group of `peerId`. */
  merge(peerId: string) {
    this.#merge(peerId);
    this.#tellMoves();
  }

  #merge(peerId: string) {
    // Has to be read before the merge, which changes the number of groups. With a single ground
    // group nothing becomes one, and `merged` stays silent.
    const wereApart = this.list.ground.length > 1;
    this.list.merge(peerId);
    if (wereApart) this.merged.call();
  }

  unlock() {
    this.list.unlock();
    this.#tellMoves();
  }

  /** Brings everybody in from the lobby. */
  placeAllInGroups() {
    // Places and waiting people are both worked out before the first placement, and everybody is
    // told once at the end.
    const places = this.#places.byPerson();
    const waiting = this.#room.people.filter(({ id }) => !this.list.of(id));
    for (const member of waiting) this.#places.place(member, places);
    this.#tellMoves();
  }

  /** Tells what is allowed of groups after something else than a host's press has changed it. */
  tellFeatures() {
    this.#room.tellEverybody(() => true, "groupFeaturesChanged", v.parse(groupFeatures, this.features));
  }

  /** Follows another kind of event: the stage is filled anew, and people without groups come together. */
  #followKind(before: EventKind, me: Member) {
    // `mode` is already the new kind here, and `before` the old one. Leaving a kind with breaks
    // begins a break, and coming to such a kind ends it. `beginBreak` runs first, while the stage
    // and the groups still stand as they were.
    const { mode, members } = this.#room;
    const isBreak = eventKinds[before].hasBreaks;
    if (isBreak) this.#places.beginBreak(before);
    // Several groups that the new kind would not allow stay apart during a break by switching
    // breakout rooms on. With three ground groups the switch goes on; with one, `3 > 1` becomes `1
    // > 1` and it stays as it was. `||=` never switches it off.
    const staysApart = isBreak && this.list.ground.length > 1 && !this.#rules.mayBeApart;
    this.features.isBreakoutRoomEnabled ||= staysApart || mode === EventKind.Studio;
    this.list.endStage();
    // People who are away may return to these groups, so they must not count as a stage any more
    // either.
    for (const group of this.#places.former.values()) group.isPanelGroup = false;
    // The rule is asked again because the switch may just have changed. `#merge` is used rather
    // than `merge`, which would tell people before the stage is filled.
    if (!this.#rules.mayBeApart) this.#merge(me.id);
    for (const person of this.#room.knownPeople) {
      const begins = this.#rules.beginsOnStage(person) || (mode === EventKind.Conference && person === me);
      if (!begins || person.isViewer) continue;
      if (members.has(person.id)) this.#place(person, true);
      else this.#places.former.delete(person.id); // so that they come back onto it
    }
    if (eventKinds[mode].hasBreaks) this.#places.endBreak(me);
    this.tellFeatures();
    this.#tellMoves();
  }

  /**
   * With `me` the groups are those that this person is told of. Without, they are the full
   * records, the form that `restore` takes back.
   */
  snapshot(me?: Member): RoomSnapshot {
    return { groups: me ? this.#telling.listFor(me) : this.list.records, ...this.features };
  }

  /** The former groups of people who are away, and what there was before a break. */
  keep() {
    return this.#places.keep();
  }

  /**
   * The features are assigned into the existing object, because the rules hold it. `begin` comes
   * last, when groups, places and features are all back. A snapshot without groups gives an empty
   * list.
   */
  restore(snapshot: RoomSnapshot, before: unknown) {
    this.list.records = snapshot.groups ?? [];
    this.#places.restore(before);
    Object.assign(this.features, restored(this.features, snapshot));
    this.#telling.begin();
  }

  /**
   * The stage rule is asked of `me`, who acts, not of `person`, who moves. If there is a stage
   * already, `id` is ignored and the person joins that one. The id check relies on `refuse`
   * throwing, or the group would be created twice.
   */
  #create(person: Member, id: string, isPanelGroup: boolean, me: Member) {
    if (isPanelGroup) this.#rules.expectMayStage(me);
    if (isPanelGroup && this.list.stage) return this.#move(person, this.list.stage, me); // another host has just opened it
    if (this.list.get(id)) refuse("This group exists already.", "GROUP_EXISTS");
    this.list.create(id, person.id, isPanelGroup);
    return this.#tellMoves(me);
  }

  /**
   * A lock stops neither hosts nor those already in the group. Asking for one's own group changes
   * nothing and just returns the list.
   */
  #join(me: Member, id: string) {
    const group = this.list.existing(id);
    if (group.isPanelGroup) this.#rules.expectMayStage(me);
    if (group.lockStatus && !group.peers.includes(me.id) && !hosts(me))
      refuse(`${group.name} is locked.`, "GROUP_LOCKED");
    return group.peers.includes(me.id) ? this.#telling.listFor(me) : this.#move(me, group, me);
  }

  #move(person: Member, group: GroupRecord, me: Member) {
    this.list.move(person.id, group);
    return this.#tellMoves(me);
  }

  /**
   * Compares each present person's record with the list. A record with "groupone" while the list
   * says "grouptwo" is updated, questions to that person end, and `staged` is called if the new
   * group is a panel group. That call comes inside the loop, when records of later members may
   * still be old.
   */
  #tellMoves(me?: Member) {
    for (const member of this.#room.members.values()) {
      const group = this.list.of(member.id);
      const groupId = group?.id ?? null;
      if (member.record.iGroupId === groupId) continue;
      member.record.iGroupId = groupId;
      this.#joinRequests.endQuestionsTo(member);
      if (group?.isPanelGroup) this.staged.call(member);
    }
    // Called even if nobody moved, since a lock or a name may have changed. The records must be
    // finished by now: `Hearing` compares them here to end announcements.
    this.moved.call();
    this.#telling.tellMoves();
    return me ? this.#telling.listFor(me) : this.list.records;
  }
}
