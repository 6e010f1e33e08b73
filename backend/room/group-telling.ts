import { EventKind } from "../../protocol/enumerations.ts";
import { GroupListNews } from "./group-list-news.ts";
import type { GroupList } from "./group-list.ts";
import type { Member, Right } from "./member.ts";
import type { Room } from "./room.ts";
import { restAfter } from "./telling.ts";

/** Tells people who is in which group, each as far as they know the others. */
export class GroupTelling {
  readonly #room: Room;
  readonly #list: GroupList;
  readonly #news = new GroupListNews();
  #hasJustTold = false;
  #isChangeUntold = false;
  /** True for people who were given the whole list and follow its news; false for those who know a part. */
  readonly #hasWhole = new WeakMap<Member, boolean>();
  /** The last list for people who aren't told of everybody. */
  #shownToAll = "";

  constructor(room: Room, list: GroupList) {
    this.#room = room;
    this.#list = list;
    room.sightChanged.add(() => this.#tell());
    room.connectionLost.add((member) => this.#hasWhole.delete(member)); // when back, they get the whole list
  }

  /** The groups as somebody sees them, without people they aren't told of. Only insiders see the groups' names. */
  listFor(reader: Member) {
    const seesGroups = this.#seesGroups(reader);
    this.#hasWhole.set(reader, seesGroups);
    if (seesGroups) return this.#list.records;
    const groups = this.#listWith((person) => this.#room.knows(reader, person));
    return this.#room.isWaiting(reader) ? groups.map((group) => ({ ...group, name: "" })) : groups;
  }

  /** Tells what has changed. */
  tellMoves() {
    this.#news.look(this.#list.records);
    this.#tell();
  }

  /** Takes the groups as told, as people get the whole list when they are back after a restart. */
  begin() {
    this.#news.newsIn(this.#list.records);
  }

  /** Whether somebody sees everybody in the groups. */
  #seesGroups(reader: Member) {
    return this.#room.mode === EventKind.Webinar ? this.#room.seesAll(reader) : !this.#room.isWaiting(reader);
  }

  #listWith(isKnown: Right) {
    return this.#list.records.flatMap((group) => {
      const peers = group.peers.filter((id) => {
        const person = this.#room.members.get(id);
        return person && isKnown(person);
      });
      return peers.length ? { ...group, peers } : [];
    });
  }

  /** Tells of groups a moment later: when many come at once, everybody is told of all of them together. */
  #tell() {
    if (this.#hasJustTold) {
      this.#isChangeUntold = true;
      return;
    }
    const began = performance.now();
    this.#tellWhomItConcerns();
    this.#hasJustTold = true;
    this.#isChangeUntold = false;
    this.#room.after(Math.max(this.#room.times.groupChanges, restAfter(performance.now() - began)), () => {
      this.#hasJustTold = false;
      if (this.#isChangeUntold) this.#tell();
    });
  }

  /** Tells people of changes. Those who know only a few people are told only what changes among them. */
  #tellWhomItConcerns() {
    const news = this.#news.newsIn(this.#list.records);
    const follows: Right = (member) => this.#hasWhole.get(member) === true && this.#seesGroups(member);
    const people = [...this.#room.members.values()];
    if (news) this.#room.tellTogether(people.filter(follows), "groupsChanged", news);
    const shown = JSON.stringify(this.#listWith((person) => !this.#room.isHidden(person)));
    const isNewToAll = shown !== this.#shownToAll;
    this.#shownToAll = shown;
    const asksAgain: Right = (member) => {
      const hasWhole = this.#hasWhole.get(member);
      if (hasWhole === undefined || follows(member)) return false; // they just come in and get the list anyway
      return isNewToAll || hasWhole !== this.#seesGroups(member);
    };
    this.#room.tellTogether(people.filter(asksAgain), "groupsChanged");
  }
}
