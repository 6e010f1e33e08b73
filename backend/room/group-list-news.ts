import type { GroupMarks, GroupNews } from "../../protocol/room/group-news.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { ListNews } from "./list-news.ts";

const marksOf = ({ peers: _, ...marks }: GroupRecord): GroupMarks => marks;

/** Remembers what was told of the groups: a newcomer in a large one is news, but not who is there already. */
export class GroupListNews {
  readonly #marks = new ListNews<GroupMarks>();
  #peers = new Map<string, readonly string[]>();
  readonly #moved = new Set<string>();

  /** Notes the groups after each change; see `ListNews`. */
  look(groups: readonly GroupRecord[]) {
    this.#marks.look(groups.map(marksOf));
    const places = placesIn(groups);
    for (const peerId of [...this.#peers.values()].flat()) if (!places.has(peerId)) this.#moved.add(peerId);
    for (const { id, peers } of groups) {
      const stayed = this.#peers.get(id)?.filter((peerId) => places.get(peerId) === id) ?? [];
      for (const [index, peerId] of peers.entries()) if (peerId !== stayed[index]) this.#moved.add(peerId);
    }
    this.#peers = new Map(groups.map(({ id, peers }) => [id, [...peers]]));
  }

  /** The news since the last ones; null without any. */
  newsIn(groups: readonly GroupRecord[]): GroupNews | null {
    this.look(groups);
    const places = placesIn(groups);
    const news = this.#marks.newsIn(groups.map(marksOf));
    const gone = [...this.#moved].filter((peerId) => !places.has(peerId));
    const standing = [...places].filter(([peerId]) => this.#moved.has(peerId));
    this.#moved.clear();
    if (!news && !gone.length && !standing.length) return null;
    return {
      set: [],
      gone: [],
      ...news,
      moved: [...standing, ...gone.map((peerId): [string, null] => [peerId, null])],
    };
  }
}

const placesIn = (groups: readonly GroupRecord[]) =>
  new Map(groups.flatMap(({ id, peers }) => peers.map((peerId): [string, string] => [peerId, id])));
