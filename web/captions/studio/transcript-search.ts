/** Where a searched text stands: which of the texts, and from where to where in it. */
export interface TranscriptMatch {
  entry: number;
  start: number;
  end: number;
}

const special = /[.*+?^${}()|[\]\\]/g;
const mostMatches = 20_000;

/** Finds a text in others, whatever its case and white space. */
export function findSearchMatches(texts: readonly (string | undefined)[], query: string, limit = mostMatches) {
  const matches: TranscriptMatch[] = [];
  const wanted = query.trim();
  if (!wanted) return matches;
  const pattern = new RegExp(wanted.replace(special, "\\$&").replace(/\s+/g, "\\s+"), "giu");
  for (const [entry, text = ""] of texts.entries()) {
    pattern.lastIndex = 0;
    for (let found = pattern.exec(text); found; found = pattern.exec(text)) {
      matches.push({ entry, start: found.index, end: pattern.lastIndex });
      if (matches.length === limit) return matches;
    }
  }
  return matches;
}

/** Whether a text calls somebody by their whole name, or by a first name that is a word of it. */
export function isMention(text: string, name: string) {
  if (!name) return false;
  if (text.toLowerCase().includes(name.toLowerCase())) return true;
  const [first = ""] = name.split(/\s+/);
  if (first.length < 3) return false;
  const word = first.replace(special, "\\$&");
  return new RegExp(`(?<![\\p{L}\\p{N}_])${word}(?![\\p{L}\\p{N}_])`, "iu").test(text);
}
