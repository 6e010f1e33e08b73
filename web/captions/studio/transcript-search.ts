/** A hit: the index of the text, and where the hit begins and ends in it. */
export interface TranscriptMatch {
  entry: number;
  start: number;
  end: number;
}

const special = /[.*+?^${}()|[\]\\]/g;
const mostMatches = 20_000;

/** The pattern for a search, whatever the case and white space; null for an empty one. */
function patternOf(query: string) {
  const wanted = query.trim().replace(special, "\\$&").replace(/\s+/g, "\\s+");
  return wanted ? new RegExp(wanted, "giu") : null;
}

/** All places at which a text is found in others. */
export function findSearchMatches(texts: readonly (string | undefined)[], query: string, limit = mostMatches) {
  const matches: TranscriptMatch[] = [];
  const pattern = patternOf(query);
  if (!pattern) return matches;
  for (const [entry, text = ""] of texts.entries()) {
    pattern.lastIndex = 0;
    for (let found = pattern.exec(text); found; found = pattern.exec(text)) {
      matches.push({ entry, start: found.index, end: pattern.lastIndex });
      if (matches.length === limit) return matches;
    }
  }
  return matches;
}

/** The number of hits up to the end of each text: much faster than finding all places in thousands of them. */
export function countSearchMatches(texts: readonly string[], query: string, limit = mostMatches) {
  const pattern = patternOf(query);
  let count = 0;
  return pattern ? texts.map((text) => (count = Math.min(limit, count + (text.match(pattern)?.length ?? 0)))) : [];
}

/** Whether a text has somebody's whole name in it, or their first name as a word. */
export function isMention(text: string, name: string) {
  if (!name) return false;
  if (text.toLowerCase().includes(name.toLowerCase())) return true;
  const [first = ""] = name.split(/\s+/);
  if (first.length < 3) return false;
  const word = first.replace(special, "\\$&");
  return new RegExp(`(?<![\\p{L}\\p{N}_])${word}(?![\\p{L}\\p{N}_])`, "iu").test(text);
}
