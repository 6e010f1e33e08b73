/** The first letters of the first two words of a name. */
export function nameInitial(name: string | null | undefined) {
  const [first = "", second = ""] = (name ?? "").split(" ");
  const [initial] = [...first];
  return initial ? initial + ([...second][0] ?? "") : "";
}
