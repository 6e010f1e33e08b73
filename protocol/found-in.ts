const isPlain = (text: string) => /^[ -~]*$/.test(text);
const bare = (text: string) =>
  (isPlain(text) ? text : text.normalize("NFD").replace(/\p{Diacritic}/gu, "")).toLowerCase();

/**
 * Whether a search finds a text. Capitals and accents don't count, as not every keyboard has them: "jose" finds "José".
 */
export const isFoundIn = (text: string | null | undefined, searched: string) =>
  bare(text ?? "").includes(bare(searched.trim()));
