/** The first letters of a name's first two words. */
export function nameInitial(name: string | null | undefined) {
  const [first = "", second = ""] = (name ?? "").split(" ");
  const [initial] = [...first];
  return initial ? initial + ([...second][0] ?? "") : "";
}
