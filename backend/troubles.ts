const minute = 60_000;
/** People of each trouble who are counted in a minute. */
const mostCounted = 10_000;

interface Met {
  people: Set<unknown>;
  networks: Set<string>;
}
const met = new Map<string, Met>();

/**
 * Prints a trouble that people have: at once, and then in one line a minute how many had it, from how many networks.
 * `trouble` is what follows "3 people of 2 networks".
 */
export function tellOfTrouble(trouble: string, network: string, person: unknown = {}) {
  const known = met.get(trouble);
  const { people, networks } = known ?? { people: new Set(), networks: new Set() };
  if (people.size < mostCounted) {
    people.add(person);
    networks.add(network);
  }
  if (!known) tell(trouble, { people, networks });
}

function tell(trouble: string, { people, networks }: Met) {
  const count = (size: number, one: string, many: string) => `${String(size)} ${size === 1 ? one : many}`;
  console.warn(
    `${count(people.size, "person", "people")} of ${count(networks.size, "network", "networks")} ${trouble}`,
  );
  const next: Met = { people: new Set(), networks: new Set() };
  met.set(trouble, next);
  setTimeout(() => {
    met.delete(trouble);
    if (next.people.size) tell(trouble, next);
  }, minute).unref();
}
