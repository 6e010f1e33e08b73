import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { refuse } from "./refuse.ts";

/** The groups and who is in them. Nobody is in two groups, and a group ends with its last member. */
export class GroupList {
  #records: GroupRecord[] = [];
  /** Groups by person. Made anew after each change. */
  #places: Map<string, GroupRecord> | null = null;
  /** Names of groups that are gone but still mentioned, so that no new one gets them. */
  remembered: () => string[] = () => [];

  get records() {
    return this.#records;
  }

  set records(records) {
    this.#records = records;
    this.#places = null;
  }

  of(peerId: string) {
    this.#places ??= new Map(this.#records.flatMap((group) => group.peers.map((peer) => [peer, group])));
    return this.#places.get(peerId);
  }

  get(id: string) {
    return this.records.find((group) => group.id === id);
  }

  /** The group, or a refusal if it is gone. */
  existing(id: string) {
    return this.get(id) ?? refuse("This group no longer exists.", "GROUP_GONE");
  }

  get stage() {
    return this.records.find(({ isPanelGroup }) => isPanelGroup);
  }

  /** What there is now of a group that somebody left. There is only one stage. */
  standing({ id, isPanelGroup }: GroupRecord) {
    return this.get(id) ?? (isPanelGroup ? this.stage : undefined);
  }

  get ground() {
    return this.records.filter(({ isPanelGroup }) => !isPanelGroup);
  }

  /** Makes a group. To make many at once, pass the same `names` for all. */
  create(id: string, peerId: string, isPanelGroup = false, names = this.freeNames(isPanelGroup)) {
    const group = { id, name: "", peers: [], lockStatus: false, isAnonymous: false, isPanelGroup };
    this.records.push(group);
    this.move(peerId, group);
    group.name = names.next().value;
  }

  move(peerId: string, group: GroupRecord) {
    if (group.peers.includes(peerId)) return;
    group.peers.push(peerId);
    this.remove(peerId, group);
  }

  /** Brings somebody back into a group that may have ended meanwhile. */
  rejoin(peerId: string, former: GroupRecord) {
    const standing = this.standing(former);
    if (!standing) {
      if (this.records.some(({ name }) => name === former.name))
        former.name = this.freeNames(former.isPanelGroup).next().value;
      this.records.push(former);
    }
    this.move(peerId, standing ?? former);
  }

  remove(peerId: string, from?: GroupRecord) {
    for (const group of this.records)
      if (group !== from && group.peers.includes(peerId))
        group.peers = group.peers.filter((member) => member !== peerId);
    this.records = this.records.filter(({ peers }) => peers.length);
  }

  /** Brings everyone off the stage together in one open group: that of `peerId`, or the oldest. */
  merge(peerId?: string) {
    const { ground } = this;
    const target = ground.find(({ peers }) => peers.includes(peerId ?? "")) ?? ground[0];
    if (!target) return;
    for (const group of ground) for (const peer of group.peers) this.move(peer, target);
    target.isAnonymous = false;
    this.unlock();
  }

  /** Makes an ordinary group the stage. */
  beginStage(group: GroupRecord) {
    group.isPanelGroup = true;
    group.name = this.freeNames(true).next().value;
  }

  /** Makes the stage an ordinary group. */
  endStage() {
    for (const group of this.records) {
      if (!group.isPanelGroup) continue;
      group.isPanelGroup = false;
      group.name = this.freeNames().next().value;
    }
  }

  unlock() {
    for (const group of this.records) group.lockStatus = false;
  }

  /** Free names, one after the other. */
  *freeNames(isPanelGroup = false): Generator<string, never> {
    const taken = new Set([...this.records.map(({ name }) => name), ...this.remembered()]);
    const kind = isPanelGroup ? "Stage" : "Group";
    if (isPanelGroup && !taken.has(kind)) yield kind;
    for (let number = isPanelGroup ? 2 : 1; ; number++) {
      const name = `${kind} ${String(number)}`;
      if (!taken.has(name)) yield name;
    }
  }
}

export const newGroupId = () => Array.from({ length: 8 }, () => Math.floor(Math.random() * 36).toString(36)).join("");
