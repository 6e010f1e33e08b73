const told = new Set<string>();

/** What a row of the database holds. One that can't be read any more costs itself alone: it is null, and logged once. */
export function unlessDamaged<Item>(row: string, read: () => Item): Item | null {
  try {
    return read();
  } catch (error) {
    if (!told.has(row)) console.error(`The data of ${row} is damaged:`, (error as Error).message);
    told.add(row);
    return null;
  }
}
