import type { Groups } from "./groups.ts";
import type { Member, Right } from "./member.ts";
import type { Room } from "./room.ts";

/** Who knows of what is on in a room, such as an open board. Who waits in the lobby doesn't, and is told when let in. */
export class Informed {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #tell: (isNew: Right) => void;
  readonly #members = new Set<Member>();

  /** `tell` also runs while nothing is on. */
  constructor(room: Room, groups: Groups, tell: (isNew: Right) => void) {
    this.#room = room;
    this.#groups = groups;
    this.#tell = tell;
    groups.moved.add(() => this.#tellNewcomers());
    room.connectionLost.add((member) => this.#members.delete(member));
  }

  readonly isLetIn: Right = (member) => !this.#groups.isWaiting(member);

  /** Somebody knows of it already: their join told them. */
  add(member: Member) {
    this.#members.add(member);
  }

  /** Something else is on now: everybody is told. */
  startAnew() {
    this.#members.clear();
    this.#tellNewcomers();
  }

  /** Who is put back into the lobby misses what happens, and comes anew. */
  #tellNewcomers() {
    for (const member of this.#members) if (!this.isLetIn(member)) this.#members.delete(member);
    const newcomers = new Set(
      [...this.#room.members.values()].filter((member) => this.isLetIn(member) && !this.#members.has(member)),
    );
    for (const newcomer of newcomers) this.#members.add(newcomer);
    if (newcomers.size) this.#tell((member) => newcomers.has(member));
  }
}
