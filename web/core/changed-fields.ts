/** The fields of a record that differ from the known ones. */
export function changedFields<T extends object>(record: T, known: object) {
  const before = new Map<string, unknown>(Object.entries(known));
  const isChanged = ([name, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(before.get(name));
  return Object.fromEntries(Object.entries(record).filter(isChanged)) as Partial<T>;
}
