import { slicesOf } from "../../protocol/room/board.ts";
import {
  boardSlice,
  type CursorShare,
  type PersonsCursor,
  type WbData,
  type WbEntry,
} from "../../protocol/room/whiteboard.ts";
import type { Member } from "./member.ts";
import type { Room } from "./room.ts";

/** Milliseconds for which records are collected, from the first one on, before they are told together. */
const bundling = 50;

/**
 * Tells every page all that happens on a board, in one order and in bundles, a large change in parts. A message for
 * each of 60 records a second to each of 300 pages would take what the room needs for sound.
 */
export class BoardStream {
  readonly #room: Room;
  readonly #listeners = new Set<Member>();
  #entries: WbEntry[] = [];
  readonly #cursors = new Map<string, PersonsCursor>();
  #stopWaiting: (() => void) | undefined;

  constructor(room: Room) {
    this.#room = room;
    room.connectionLost.add((member) => this.#listeners.delete(member));
  }

  /** Tells this page all that follows. It has the board as it is now. */
  open(member: Member) {
    do this.#tell();
    while (this.#entries.length);
    this.#listeners.add(member);
  }

  close() {
    this.#stopWaiting?.();
    this.#stopWaiting = undefined;
    this.#entries = [];
    this.#cursors.clear();
    this.#listeners.clear();
  }

  add(...entries: WbEntry[]) {
    for (const entry of entries)
      if ("undoRedo" in entry) {
        const { data, res } = entry.undoRedo;
        this.#leaveOut(res.objects);
        for (const objects of slicesOf(res.objects, boardSlice))
          this.#entries.push({ ...entry, undoRedo: { data, res: { ...res, objects } } });
      } else this.#entries.push(entry);
    this.#tellSoon();
  }

  /** Tells only how changed objects are in the end: undoing one step may bring back a whole board. */
  #leaveOut(changedAnew: readonly WbData[]) {
    const ids = new Set(changedAnew.map(idOf));
    this.#entries = this.#entries.flatMap((entry) => {
      if (!("undoRedo" in entry)) return entry;
      const { data, res } = entry.undoRedo;
      const objects = res.objects.filter((object) => !ids.has(idOf(object)));
      return objects.length ? { ...entry, undoRedo: { data, res: { ...res, objects } } } : [];
    });
  }

  /** Tells where somebody's pointer is now, not its way there. */
  point(member: Member, cursor: CursorShare) {
    const name = cursor.type ? member.name : "";
    this.#cursors.set(member.id, { ...cursor, name, id: member.id });
    this.#tellSoon();
  }

  #tellSoon() {
    this.#stopWaiting ??= this.#room.after(Math.max(bundling, this.#room.rest), () => this.#tell());
  }

  #tell() {
    this.#stopWaiting?.();
    this.#stopWaiting = undefined;
    if (!this.#entries.length && !this.#cursors.size) return;
    const [entries = []] = slicesOf(this.#entries, boardSlice);
    const news = { entries, cursors: [...this.#cursors.values()] };
    this.#entries = this.#entries.slice(entries.length);
    this.#cursors.clear();
    const listeners = [...this.#listeners].filter((member) => !this.#room.isWaiting(member));
    this.#room.tellTogether(listeners, "newWbData", news);
    if (this.#entries.length) this.#tellSoon(); // the room's signs of life come between them
  }
}

const idOf = (record: WbData) => ("id" in record ? record.id : "");
