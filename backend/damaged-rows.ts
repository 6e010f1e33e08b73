const told = new Set<string>();

/** Reads a row of the database. One that can't be read any more is null, and logged once: the others still show. */
export function unlessDamaged<Item>(row: string, read: () => Item): Item | null {
  try {
    return read();
  } catch (error) {
    if (!told.has(row)) console.error(`The data of ${row} is damaged:`, (error as Error).message);
    told.add(row);
    return null;
  }
}
