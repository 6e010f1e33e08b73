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
  }),
  v.pipe(
    v.optional(groupsOfPeople, {}), // as earlier versions kept them
    v.transform((former) => ({ former, beforeBreak: {}, allowedBeforeBreak: null })),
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
  /** Copies of people's groups as they were when a break began, and what hosts allowed in them. */
  readonly #beforeBreak = new Map<string, GroupRecord>();
  #allowedBeforeBreak: GroupFeatures | null = null;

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

  /** Notes where people are, except a studio's cast, whose role brings them back onto the stage. */
  beginBreak(before: EventKind) {
    this.#allowedBeforeBreak = v.parse(groupFeatures, this.#rules.features);
    const { isLockUnlockGroupEnabled } = this.#allowedBeforeBreak;
    for (const { id } of this.#room.knownPeople) {
      const last = this.#list.of(id) ?? this.former.get(id);
      if (!last || (last.isPanelGroup && !hasOpenStage(before))) continue;
      const group = this.#list.standing(last) ?? last;
      this.#beforeBreak.set(id, { ...group, peers: [], lockStatus: group.lockStatus && isLockUnlockGroupEnabled });
    }
  }

  /**
   * Allows again what was allowed before the break, and brings people back to where they were, also on a new page of
   * theirs. Who came meanwhile joins `me`, or others in an open group, unless friends have let them into a locked one.
   */
  endBreak(me: Member) {
    const before = this.#beforeBreak;
    for (const feature of features) this.#rules.features[feature] ||= this.#allowedBeforeBreak?.[feature] ?? false;
    if (!before.size) return;
    const isOffStage = (id: string) => this.#list.of(id)?.isPanelGroup === false;
    const newPages = this.#room.people.filter(({ id }) => !before.has(id) && isOffStage(id));
    const locked = this.#list.records.filter(({ lockStatus }) => lockStatus);
    for (const [id, group] of before) if (isOffStage(id)) this.#list.rejoin(id, group);
    const byPerson = latestGroups(this.#room.knownPeople, ({ id }) => before.get(id));
    for (const page of newPages) {
      const group = byPerson.get(personKeyOf(page));
      if (group) this.#list.rejoin(page.id, group);
    }
    for (const [id, group] of before) {
      const standing = this.#list.get(group.id);
      if (standing) standing.lockStatus ||= group.lockStatus;
      if (standing && group.isPanelGroup && !this.#list.stage) this.#list.beginStage(standing);
      if (this.former.has(id)) this.former.set(id, standing ?? group);
    }
    const wasLetIn = ({ id }: Member) =>
      isOffStage(id) && locked.some(({ peers }) => peers.includes(id) && peers.some((friend) => before.has(friend)));
    const late = newPages.filter((page) => !byPerson.has(personKeyOf(page)) && !wasLetIn(page));
    const open = this.#list.ground.filter(({ lockStatus }) => !lockStatus);
    const joined =
      open.find(({ peers }) => peers.includes(me.id)) ?? open.find(({ peers }) => peers.some((id) => before.has(id)));
    if (joined) for (const { id } of late) this.#list.move(id, joined);
    else {
      for (const { id } of late) this.#list.remove(id); // also out of a group that is locked again
      for (const page of late) this.place(page);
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
    const standing = this.#list.standing(former);
    const mayReopen = former.isPanelGroup ? this.#rules.kind.stage !== null : this.#rules.mayBeApart;
    const mayReturn = standing ? hosts(member) || this.#rules.takesNewcomers(standing) : mayReopen;
    if (mayReturn) this.#list.rejoin(member.id, former);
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
    };
  }

  restore(before: unknown) {
    const { former, beforeBreak, allowedBeforeBreak } = v.parse(kept, before);
    this.#allowedBeforeBreak = allowedBeforeBreak;
    for (const [id, group] of Object.entries(former)) this.former.set(id, this.#list.get(group.id) ?? group);
    for (const [id, group] of Object.entries(beforeBreak)) this.#beforeBreak.set(id, group);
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
