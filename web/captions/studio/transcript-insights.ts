/*
 * Goes through the caption lines once to add up words for each speaker, count terms and find the
 * longest line, then derives shares, pace and ranking from those totals. The lines have to be in
 * order of time, because the duration is the last line's time less the first one's.
 */
import type { CaptionEntry } from "../caption-lines.ts";
import { tintOf } from "../../core/look/avatar.ts";
import { countWords, STOPWORDS, stripTags, unknownSpeaker } from "../text/transcript-text.ts";

interface SpeakerShare {
  name: string;
  lines: number;
  words: number;
  /** The speaker's part of all words. */
  share: number;
  color: string;
}
export interface TranscriptInsights {
  lines: number;
  words: number;
  /** The one who said most comes first. */
  speakers: SpeakerShare[];
  durationMs: number;
  /** 0 while it is too early to tell. */
  wordsPerMinute: number;
  longest: { speaker: string; words: number; time: number };
  topTerms: { term: string; count: number }[];
}

const leastTime = 30_000;
const mostTerms = 12;

/** How much each speaker says, and which words come back. */
export function insightsOf(entries: readonly CaptionEntry[]): TranscriptInsights | null {
  const speakers = new Map<string, SpeakerShare>();
  const terms = new Map<string, number>();
  // Starts below 0 so that the first line counts even without words. On a tie the earlier line
  // stays.
  let longest = { speaker: "", words: -1, time: 0 };
  let total = 0;
  for (const { peerName, message, time } of entries) {
    const name = peerName || unknownSpeaker;
    const words = countWords(message);
    const speaker = speakers.get(name) ?? { name, lines: 0, words: 0, share: 0, color: tintOf(name) };
    speakers.set(name, speaker);
    speaker.lines++;
    speaker.words += words;
    total += words;
    if (words > longest.words) longest = { speaker: name, words, time };
    // A term is a run of at least three letters, marks, digits or apostrophes. match gives null
    // when there is none, hence the empty list.
    for (const term of stripTags(message)
      .toLowerCase()
      .match(/[\p{L}\p{M}\p{N}']{3,}/gu) ?? [])
      if (!STOPWORDS.has(term)) terms.set(term, (terms.get(term) ?? 0) + 1);
  }
  if (!entries.length) return null;
  const durationMs = (entries.at(-1)?.time ?? 0) - (entries[0]?.time ?? 0);
  // With no words at all, each share is 0 and not NaN. 300 words in 120,000 ms give 150 a minute.
  // Terms that occur once are left out.
  return {
    lines: entries.length,
    words: total,
    speakers: [...speakers.values()]
      .map((speaker) => ({ ...speaker, share: total && speaker.words / total }))
      .sort((a, b) => b.words - a.words),
    durationMs,
    wordsPerMinute: durationMs > leastTime ? Math.round(total / (durationMs / 60_000)) : 0,
    longest,
    topTerms: Array.from(terms, ([term, count]) => ({ term, count }))
      .filter(({ count }) => count > 1)
      .sort((a, b) => b.count - a.count)
      .slice(0, mostTerms),
  };
}

/** "1h 4m", "4m 9s" or "9s". */
export function durationText(milliseconds: number) {
  // A negative duration counts as 0.
  const seconds = Math.max(0, Math.round(milliseconds / 1000));
  // 3,840 seconds are 1 hour and 64 % 60 = 4 minutes, so "1h 4m"; seconds are dropped once there
  // are hours.
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
  if (hours) return `${String(hours)}h ${String(minutes)}m`;
  return minutes ? `${String(minutes)}m ${String(seconds % 60)}s` : `${String(seconds)}s`;
}
