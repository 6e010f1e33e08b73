/*
 * Wraps a plain object in a proxy that keeps one signal per name and one more for the set of
 * names. Reads subscribe to these counters, and writes store first and then raise them.
 */
import { signal, type WritableSignal } from "@angular/core";

/** A record for what changes many times a second: of the page only what shows a changed entry is drawn again. */
export function signalRecord<Value>(): Record<string, Value> {
  const changes = new Map<PropertyKey, WritableSignal<number>>();
  const names = signal(0);
  const changesOf = (name: PropertyKey) => {
    const known = changes.get(name) ?? signal(0);
    changes.set(name, known);
    return known;
  };
  const count = (changed: WritableSignal<number>) => {
    changed.update((times) => times + 1);
  };
  return new Proxy<Record<string, Value>>(
    {},
    {
      get(record, name) {
        changesOf(name)();
        return Reflect.get(record, name) as unknown;
      },
      ownKeys(record) {
        // Object.values reads each entry through `get` afterwards, so a list depends on the names
        // and on each value.
        names();
        return Reflect.ownKeys(record);
      },
      set(record, name, value) {
        const isNew = !Object.hasOwn(record, name);
        if (!isNew && Reflect.get(record, name) === value) return true;
        Reflect.set(record, name, value);
        count(changesOf(name));
        if (isNew) count(names);
        return true;
      },
      deleteProperty(record, name) {
        if (!Object.hasOwn(record, name)) return true;
        Reflect.deleteProperty(record, name);
        // The signal stays in the map, so that its readers also notice when the name is added
        // again.
        count(changesOf(name));
        count(names);
        return true;
      },
    },
  );
}
