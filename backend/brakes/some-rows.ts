/** What can be read and sent in no time. */
const most = { rows: 5000, letters: 1_000_000 };

/** The first rows of a list with long texts, and whether there are more. What `read` makes nothing of is left out. */
export function someRows<Row, Item>(
  rows: Iterable<Row>,
  textOf: (row: Row) => string,
  read: (row: Row) => Item | null,
) {
  const items: Item[] = [];
  let letters = 0;
  for (const row of rows) {
    if (items.length >= most.rows || letters >= most.letters) return { items, hasMore: true };
    letters += textOf(row).length;
    const item = read(row);
    if (item !== null) items.push(item);
  }
  return { items, hasMore: false };
}
