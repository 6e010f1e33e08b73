import * as v from "valibot";
import { EventKind } from "../../protocol/enumerations.ts";
import { hasOpenStage } from "../../protocol/event-kinds.ts";
import { groupRecord, type GroupRecord } from "../../protocol/room/group-record.ts";
import { groupFeatures, type GroupFeatures } from "../../protocol/room/group-switches.ts";
import { type GroupList, newGroupId } from "./group-list.ts";
import type { GroupRules } from "./group-rules.ts";
import { hosts, type Member, personKeyOf } from "./member.ts";
import type { Room } from "./room.ts";

const groupsOfPeople = v.record(v.string(), groupRecord);
const kept = v.union([
  v.object({
    former: groupsOfPeople,
    beforeBreak: groupsOfPeople,
    allowedBeforeBreak: v.nullish(groupFeatures, null),
    groupsBeforeBreak: v.optional(v.array(groupRecord), []),
  }),
  v.pipe(
    v.optional(groupsOfPeople, {}), // as earlier versions kept them
    v.transform((former) => ({ former, beforeBreak: {}, allowedBeforeBreak: null, groupsBeforeBreak: [] })),
  ),
]);
const features = Object.keys(groupFeatures.entries) as (keyof GroupFeatures)[];

/** Puts people who come in into a group: the one that they left, if possible. */
export class GroupPlaces {
  readonly #room: Room;
  readonly #list: GroupList;
  readonly #rules: GroupRules;
  /** The groups of people who are away, by their ids. */
  readonly former = new Map<string, GroupRecord>();
  /** People's groups when a break began, and what hosts allowed in them. */
  readonly #beforeBreak = new Map<string, GroupRecord>();
  #allowedBeforeBreak: GroupFeatures | null = null;
  /** Copies of the groups then: one was the stage, and some were locked. */
  #groupsBeforeBreak: GroupRecord[] = [];

  constructor(room: Room, list: GroupList, rules: GroupRules) {
    this.#room = room;
    this.#list = list;
    this.#rules = rules;
    room.forgotten.add(({ id }) => this.former.delete(id));
  }

  /** The group that somebody is in, or was when last seen. */
  of({ id }: Member) {
    return (this.#list.of(id) ?? this.former.get(id))?.id ?? null;
  }

  beginBreak() {
    this.#allowedBeforeBreak = v.parse(groupFeatures, this.#rules.features);
    this.#groupsBeforeBreak = this.#list.records.map((group) => ({ ...group, peers: [] }));
    for (const { id } of this.#room.knownPeople) {
      const group = this.#list.of(id) ?? this.former.get(id);
      if (group) this.#beforeBreak.set(id, group);
    }
  }

  /**
   * Allows again what was allowed before the break, and brings people back to where they were, also on a new page of
   * theirs. Who came meanwhile joins `me`, or the audience of somebody who is back on the stage.
   */
  endBreak(me: Member) {
    const before = this.#beforeBreak;
    for (const feature of features) this.#rules.features[feature] ||= this.#allowedBeforeBreak?.[feature] ?? false;
    if (!before.size) return;
    const isOffStage = (id: string) => this.#list.of(id)?.isPanelGroup === false;
    for (const [id, group] of before)
      if (isOffStage(id)) this.#list.rejoin(id, group);
      else if (this.former.has(id)) this.former.set(id, group);
    const byPerson = latestGroups(this.#room.knownPeople, ({ id }) => before.get(id));
    const newPages = this.#room.people.filter(({ id }) => !before.has(id) && isOffStage(id));
    for (const page of newPages) {
      const group = byPerson.get(personKeyOf(page));
      if (group) this.#list.rejoin(page.id, group);
    }
    for (const { id, isPanelGroup, lockStatus } of this.#groupsBeforeBreak) {
      const group = this.#list.get(id);
      if (!group) continue;
      group.lockStatus ||= lockStatus;
      if (isPanelGroup && hasOpenStage(this.#room.mode)) this.#list.beginStage(group);
    }
    const { ground } = this.#list;
    const isAudience = ({ lockStatus, peers }: GroupRecord) => !lockStatus && peers.some((id) => before.has(id));
    const joined = ground.find(({ peers }) => peers.includes(me.id)) ?? ground.find(isAudience);
    for (const page of newPages) {
      if (byPerson.has(personKeyOf(page))) continue;
      if (joined && !joined.lockStatus) this.#list.move(page.id, joined);
      else if (!isOffStage(page.id)) this.place(page);
    }
    before.clear();
  }

  /** Gives somebody new or back their place. Returns false for people who have one or wait outside. */
  welcome(member: Member) {
    const former = this.#rules.areAssigned ? undefined : this.former.get(member.id);
    this.former.delete(member.id);
    const waits = this.#room.isWaiting(member) && !this.#rules.beginsOnStage(member);
    if (this.#list.of(member.id) || (!former && waits)) return false;
    if (!this.#return(member, former)) this.place(member);
    return true;
  }

  /** Puts somebody into the group of their other pages, an open one, or one of their own. */
  place(member: Member, places = this.byPerson(this.#room.allPagesOf(member))) {
    if (this.joinOwnPages(member, places)) return;
    const isOnStage = this.#rules.beginsOnStage(member);
    const open = this.#list.ground.find((group) => !group.lockStatus && this.#rules.takesNewcomers(group));
    // A conference gives each of its audience a group while the host speaks from the stage.
    const standsApart = this.#room.mode === EventKind.Conference && this.#list.stage !== undefined;
    const group = isOnStage ? this.#list.stage : standsApart ? undefined : open;
    if (group) this.#list.move(member.id, group);
    else this.#list.create(newGroupId(), member.id, isOnStage);
  }

  /** Brings somebody back into their former group, if that is still possible. */
  #return(member: Member, former: GroupRecord | null | undefined) {
    const isCast = this.#room.mode === EventKind.Studio && this.#rules.beginsOnStage(member);
    if (!former || (isCast && !former.isPanelGroup)) return false; // they were in the audience until they signed in
    former.lockStatus &&= this.#rules.features.isLockUnlockGroupEnabled;
    const standing = former.isPanelGroup ? this.#list.stage : this.#list.get(former.id);
    const mayReopen = former.isPanelGroup ? this.#rules.kind.stage !== null : this.#rules.mayBeApart;
    const mayReturn = standing ? hosts(member) || this.#rules.takesNewcomers(standing) : mayReopen;
    if (mayReturn) this.#list.rejoin(member.id, standing ?? former);
    return mayReturn;
  }

  /** The same for a new page, by where its user is on others, or was last. */
  joinOwnPages(member: Member, places: ReadonlyMap<string, GroupRecord | null>) {
    return this.#return(member, places.get(personKeyOf(member)));
  }

  /**
   * The groups of these pages by `personKeyOf`, for other pages of the same people. Null where they can't follow: onto
   * the stage, to a running game's host, or through a lock if they have left. To place many, ask once.
   */
  byPerson(pages: readonly Member[] = this.#room.knownPeople) {
    if (this.#rules.areAssigned) return new Map<string, GroupRecord | null>();
    return latestGroups(pages, ({ id }) => {
      const here = this.#list.of(id);
      const group = here ?? this.former.get(id);
      const isOpen = group && !group.isPanelGroup && (here || !group.lockStatus) && this.#rules.takesNewcomers(group);
      return group && (isOpen ? group : null);
    });
  }

  keep(): v.InferInput<typeof kept> {
    const people = this.#room.keptPeople;
    const ofKept = (groups: ReadonlyMap<string, GroupRecord>) =>
      Object.fromEntries(
        people.flatMap(({ id }) => {
          const group = groups.get(id);
          return group ? [[id, { ...group, peers: [] }]] : [];
        }),
      );
    return {
      former: ofKept(this.former),
      beforeBreak: ofKept(this.#beforeBreak),
      allowedBeforeBreak: this.#allowedBeforeBreak,
      groupsBeforeBreak: this.#groupsBeforeBreak,
    };
  }

  restore(before: unknown) {
    const { former, beforeBreak, allowedBeforeBreak, groupsBeforeBreak } = v.parse(kept, before);
    this.#allowedBeforeBreak = allowedBeforeBreak;
    this.#groupsBeforeBreak = groupsBeforeBreak;
    const current = (groups: typeof former) =>
      Object.entries(groups).map(([id, group]) => [id, this.#list.get(group.id) ?? group] as const);
    for (const [id, group] of current(former)) this.former.set(id, group);
    for (const [id, group] of current(beforeBreak)) this.#beforeBreak.set(id, group);
  }
}

/** The last group of each person, by `personKeyOf`. Whoever is here comes after those who have left. */
function latestGroups<G>(pages: readonly Member[], groupOf: (page: Member) => G | undefined) {
  const places = new Map<string, G>();
  for (const page of pages) {
    const group = groupOf(page);
    if (group !== undefined) places.set(personKeyOf(page), group);
  }
  return places;
}
