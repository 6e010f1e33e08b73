import { inject, type Type } from "@angular/core";
import { RoomTopics } from "./room-topics.ts";
import type { Topic } from "./topic.ts";

type TopicClasses = readonly Type<object>[];
type MembersOf<Classes extends TopicClasses> = Classes extends readonly [
  Type<infer First>,
  ...infer Rest extends TopicClasses,
]
  ? Omit<First, keyof Topic> & MembersOf<Rest>
  : unknown;

const ownToTopic: readonly string[] = ["constructor", "notifications", "applySnapshot", "clear"] satisfies (
  keyof Topic | "constructor"
)[];

/** A class that shows the members of all topics under their own names. */
export function compose<const Classes extends TopicClasses>(...classes: Classes): new () => MembersOf<Classes> {
  class Composed {
    constructor() {
      const topics = classes.map((topic) => inject(topic));
      inject(RoomTopics).all = topics;
      for (const topic of topics) show(topic, this);
    }
  }
  return Composed as new () => MembersOf<Classes>;
}

function show(topic: object, target: object) {
  for (const name of memberNames(topic)) {
    if (Object.hasOwn(target, name)) throw new Error(`Two topics of the room have a member "${name}"`);
    const value: unknown = Reflect.get(topic, name);
    Object.defineProperty(
      target,
      name,
      typeof value === "function"
        ? { value: value.bind(topic), writable: true, enumerable: true, configurable: true }
        : {
            get: () => Reflect.get(topic, name) as unknown,
            set: (changed: unknown) => Reflect.set(topic, name, changed),
            enumerable: true,
            configurable: true,
          },
    );
  }
}

function memberNames(topic: object) {
  const names = new Set<string>();
  for (let level = topic; level !== Object.prototype; level = Object.getPrototypeOf(level) as object) {
    for (const name of Object.getOwnPropertyNames(level)) names.add(name);
  }
  return [...names].filter((name) => !ownToTopic.includes(name));
}
