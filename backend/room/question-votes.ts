import * as v from "valibot";
import { firstOfMost } from "../brakes/shares.ts";
import { KeptMap } from "./kept-map.ts";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";

/** The ids of the questions that somebody voted for. */
const keptVotes = v.array(v.string());

/** The votes for a webinar's questions, and how many each of them has. */
export class QuestionVotes {
  /** Votes by voter, so that one vote costs the same however many there are. */
  readonly #votes: KeptMap<typeof keptVotes>;
  readonly #counts = new Map<string, number>();

  constructor(room: Room, roomStore: RoomStore) {
    this.#votes = new KeptMap(room, roomStore, "questionVotes", keptVotes);
  }

  /** How many votes a question has. */
  countFor(id: string) {
    return this.#counts.get(id) ?? 0;
  }

  by(voter: string): readonly string[] {
    return this.#votes.items.get(voter) ?? [];
  }

  set(voter: string, voted: string[]) {
    for (const id of this.by(voter)) this.#counts.set(id, this.countFor(id) - 1);
    for (const id of voted) this.#counts.set(id, this.countFor(id) + 1);
    if (voted.length) this.#votes.grow(voter, voted);
    else this.#votes.delete(voter);
  }

  /** Deletes the votes of the first voter of the network with most of them. */
  shorten(networks: ReadonlyMap<string, string>) {
    const first = firstOfMost([...this.#votes.items.keys()], (voter) => networks.get(voter) ?? voter);
    if (first !== undefined) this.set(first, []);
  }

  /** `earlier` are votes that earlier versions kept with the questions. */
  restore(earlier: { voter: string; id: string }[]) {
    this.#votes.restore();
    for (const [voter, votes] of Map.groupBy(earlier, (vote) => vote.voter))
      this.#votes.set(voter, [...new Set([...this.by(voter), ...votes.map(({ id }) => id)])]);
    for (const id of [...this.#votes.items.values()].flat()) this.#counts.set(id, this.countFor(id) + 1);
  }
}
