/** Where a searched text stands: which of the texts, and from where to where in it. */
export interface TranscriptMatch {
  entry: number;
  start: number;
  end: number;
}

const special = /[.*+?^${}()|[\]\\]/g;
const mostMatches = 20_000;

/** A searched text, whatever its case and white space; null for none. */
function patternOf(query: string) {
  const wanted = query.trim().replace(special, "\\$&").replace(/\s+/g, "\\s+");
  return wanted ? new RegExp(wanted, "giu") : null;
}

/** Where a text is found in others. */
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

/**
 * How often a text is found in others up to the end of each. For thousands of them this takes a fraction of the time
 * in which all places are found.
 */
export function countSearchMatches(texts: readonly string[], query: string, limit = mostMatches) {
  const pattern = patternOf(query);
  let count = 0;
  return pattern ? texts.map((text) => (count = Math.min(limit, count + (text.match(pattern)?.length ?? 0)))) : [];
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
