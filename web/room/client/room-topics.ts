import { ErrorHandler, inject, Service } from "@angular/core";
import * as v from "valibot";
import {
  roomNotifications,
  roomSnapshot,
  SEVERAL_NOTIFICATIONS,
  type NotificationName,
  type RoomSnapshot,
} from "../../../protocol/room/room.ts";
import type { Topic } from "./topic.ts";

/** The room client's topics, lowest first, for what concerns them all. */
@Service()
export class RoomTopics {
  readonly #failures = inject(ErrorHandler);
  all: readonly Topic[] = [];
  #held: [type: string, data: unknown][] | null = null;

  /** Holds back notifications that come after the room's state, until that was taken in. */
  hold() {
    this.#held = [];
  }

  /** Gives a notification to each topic that handles it. */
  notify(type: string, data: unknown) {
    if (this.#held) {
      this.#held.push([type, data]);
      return;
    }
    if (type === SEVERAL_NOTIFICATIONS && Array.isArray(data)) {
      for (const one of data as { type: string; data: unknown }[]) this.notify(one.type, one.data);
      return;
    }
    if (!Object.hasOwn(roomNotifications, type)) return;
    const name = type as NotificationName;
    const checked = v.safeParse(roomNotifications[name] as v.GenericSchema, data);
    if (!checked.success) {
      console.error(`[room] malformed notification "${name}"`, v.flatten(checked.issues));
      return;
    }
    this.#each((topic) => {
      const hear = topic.notifications?.[name] as ((data: unknown) => void) | undefined;
      hear?.(checked.output);
    });
  }

  isFrequent = (type: string, data: unknown): boolean =>
    type === SEVERAL_NOTIFICATIONS && Array.isArray(data)
      ? (data as { type: string }[]).every((one) => this.isFrequent(one.type, null))
      : this.all.some(({ frequent }) => frequent?.includes(type as NotificationName));
  isDrawnApart = (type: string) => this.all.some(({ drawnApart }) => drawnApart?.includes(type as NotificationName));

  applySnapshot(received: Readonly<Record<string, unknown>>) {
    const snapshot: Record<string, unknown> = {};
    for (const [name, schema] of Object.entries<v.GenericSchema>(roomSnapshot)) {
      const checked = v.safeParse(schema, received[name]);
      if (checked.success) snapshot[name] = checked.output;
      else if (name in received) console.error(`[room] malformed "${name}" in the snapshot`, v.flatten(checked.issues));
    }
    this.#each((topic) => topic.applySnapshot?.(snapshot as RoomSnapshot));
    const held = this.#held ?? [];
    this.#held = null;
    for (const [type, data] of held) this.notify(type, data);
  }

  /** Does something with each topic. One that fails doesn't stop the others. */
  #each(tell: (topic: Topic) => void) {
    for (const topic of this.all) {
      try {
        tell(topic);
      } catch (error) {
        this.#failures.handleError(error);
      }
    }
  }

  clear() {
    this.#held = null;
    for (const topic of this.all.toReversed()) topic.clear?.();
  }

  forget() {
    for (const topic of this.all.toReversed()) topic.forget?.();
  }

  keep(): object {
    return Object.assign({}, ...this.all.map((topic) => topic.keep?.())) as object;
  }

  restore(kept: object) {
    for (const topic of this.all) topic.restore?.(kept);
  }
}
