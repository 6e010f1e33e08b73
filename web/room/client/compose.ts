import { inject, type Type } from "@angular/core";
import type { Topic } from "./topic.ts";

type TopicClasses = readonly Type<object>[];
/** Collected on the way down, as the compiler follows that for hundreds of topics, and otherwise for some 40. */
type MembersOf<Classes extends TopicClasses, Members = unknown> = Classes extends readonly [
  Type<infer First>,
  ...infer Rest extends TopicClasses,
]
  ? keyof Members & Exclude<keyof First, keyof Topic> extends never
    ? MembersOf<Rest, Members & Omit<First, keyof Topic>>
    : never // two services have a member of one name
  : Members;

const ownToTopic: Record<keyof Topic | "constructor", true> = {
  constructor: true,
  notifications: true,
  frequent: true,
  drawnApart: true,
  applySnapshot: true,
  clear: true,
  forget: true,
  keep: true,
  restore: true,
};

/** A class that shows the members of several services, such as all topics, under their own names. */
export function compose<const Classes extends TopicClasses>(...classes: Classes): new () => MembersOf<Classes> {
  class Composed {
    constructor() {
      for (const topic of classes) show(inject(topic), this);
    }
  }
  return Composed as new () => MembersOf<Classes>;
}

function show(topic: object, target: object) {
  const members = topic as Record<string, unknown>;
  for (const name of memberNames(topic)) {
    if (Object.hasOwn(target, name)) throw new Error(`Two services have a member "${name}"`);
    const value = members[name];
    Object.defineProperty(
      target,
      name,
      typeof value === "function"
        ? { value: value.bind(topic), writable: true, enumerable: true, configurable: true }
        : {
            get: () => members[name], // read hundreds of times at each redraw, and `Reflect.get` is slower
            set: (changed: unknown) => (members[name] = changed),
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
  return [...names].filter((name) => !Object.hasOwn(ownToTopic, name));
}
