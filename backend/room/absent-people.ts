import { firstOfMost, type Part } from "../brakes/shares.ts";
import type { Member } from "./member.ts";

/** People who have left that a room remembers, if there is memory for them. */
const mostAbsent = 5000;
const lettersOfPerson = 1000;

/** People who have registered and aren't in yet, or have left. When they come, they find their roles again. */
export class AbsentPeople {
  readonly #memory: Part;
  readonly #members = new Map<string, Member>();

  constructor(memory: Part) {
    this.#memory = memory;
  }

  /** Everybody who is away, whoever left earliest first. */
  get all() {
    return [...this.#members.values()];
  }

  get(peerId: string) {
    return this.#members.get(peerId);
  }

  add(member: Member) {
    this.delete(member);
    this.#members.set(member.id, member);
    this.#memory.grow(lettersOfPerson);
  }

  delete({ id }: Member) {
    if (this.#members.delete(id)) this.#memory.grow(-lettersOfPerson);
  }

  /** Somebody to forget, if there are too many: the first one of the network with most of them. */
  get oneTooMany() {
    if (this.#members.size <= mostAbsent && this.#memory.fits()) return undefined;
    const strangers = this.all.filter(({ hasBeenIn }) => !hasBeenIn); // registering a page costs its sender nothing
    return firstOfMost(strangers.length ? strangers : this.all, ({ identity }) => identity.network);
  }
}
