import { demoEventNumber } from "../../protocol/demo-event.ts";
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import { eventKinds } from "../../protocol/event-kinds.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { mayBeApart, mayInviteFromStage, mayOpenGroup } from "../../protocol/room/groups.ts";
import { isPanelist } from "../../protocol/room/rules.ts";
import { hosts, type Member } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";

/** What people may do in groups, by the kind of event, its hosts and a running game. */
export class GroupRules {
  readonly #room: Room;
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
    this.features.lockLobby = isOn(room.event.lockLobby) && this.kind.hasLobby; // otherwise nobody could let them in
    // Studios have no switch for groups, and the demo meeting no host who could press it.
    this.features.isBreakoutRoomEnabled = room.mode === EventKind.Studio || room.event.eventNumber === demoEventNumber;
  }

  get kind() {
    return eventKinds[this.#room.mode];
  }

  get #switches() {
    return { mode: this.#room.mode, isBreakoutRoomEnabled: this.features.isBreakoutRoomEnabled };
  }

  get mayBeApart() {
    return mayBeApart(this.#switches);
  }

  /** Whether roles decide who is in which group. */
  get areAssigned() {
    return this.kind.groups === "assigned";
  }

  beginsOnStage({ record }: Member) {
    return this.kind.beginsOnStage.some((role) => record[role]);
  }

  /** Whether newcomers may join this group. While a trivia game runs, its host is alone. */
  takesNewcomers({ peers }: GroupRecord) {
    return !this.#room.game || !peers.some((peerId) => this.#room.members.get(peerId)?.record.isTriviaHost);
  }

  expectMayMove(me: Member) {
    this.expectGroups(me);
    this.expectFree(me);
  }

  expectGroups(me: Member) {
    if (this.areAssigned && !hosts(me)) refuse("In a webinar the host decides who stands where.", "NOT_ALLOWED");
  }

  expectMayBeApart() {
    if (!this.mayBeApart) refuse("Groups are switched off.", "GROUPS_OFF");
  }

  expectRoomForGroup(groups: readonly GroupRecord[], isPanelGroup: boolean) {
    if (!mayOpenGroup(this.#switches, groups, isPanelGroup)) refuse("Groups are switched off.", "GROUPS_OFF");
  }

  /** Refuses people who wait outside, even if they were asked before the lobby was locked. */
  expectInside(person: Member) {
    if (this.#room.isWaiting(person)) refuse("Only hosts can let people in from the lobby.", "NOT_ALLOWED");
  }

  expectMayInvite(me: Member, group: GroupRecord | undefined) {
    if (group?.isPanelGroup && !mayInviteFromStage(me.record, this.#room.mode))
      refuse("Only hosts can invite people from the stage.", "NOT_ALLOWED");
  }

  expectFree(member: Member) {
    if (this.#room.game?.holds(member)) refuse("Trivia is running: everybody stays in their group.", "TRIVIA");
  }

  expectMayStage({ record }: Member) {
    if (!isPanelist(record) && !record.isStudioActor && !record.isCricketStudioBroadcaster)
      refuse("Only hosts can bring you onto the stage.", "NOT_ALLOWED");
  }

  expectMember(me: Member, group: GroupRecord) {
    this.expectGroups(me);
    if (!hosts(me) && !group.peers.includes(me.id)) refuse("You are not in this group.", "NOT_ALLOWED");
  }
}
