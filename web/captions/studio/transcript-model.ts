import type { CaptionEntry } from "../caption-lines.ts";
import { nameColor, stripTags, unknownSpeaker } from "../text/transcript-text.ts";
import { findSearchMatches, isMention, type TranscriptMatch } from "./transcript-search.ts";

export interface TranscriptSegment {
  text: string;
  hit: boolean;
  current: boolean;
}
export interface TranscriptRow {
  index: number;
  speaker: string;
  color: string;
  time: number;
  text: string;
  /** What the search has found in it. */
  hits: TranscriptMatch[] | undefined;
  /** One of all that it has found. */
  current: TranscriptMatch | undefined;
  /** It says who speaks. */
  head: boolean;
  /** It names me. */
  mention: boolean;
}
interface TranscriptSpeaker {
  name: string;
  count: number;
  color: string;
}
type Line = Pick<TranscriptRow, "speaker" | "color" | "time" | "text" | "mention">;

/** Rows that are drawn together: what changed nowhere in them isn't looked at again. */
const batch = 50;
const longestPause = 90_000;
const looks = ["text", "speaker", "time", "head", "mention", "hits"] as const;

/** What is shown of a transcript, and what is searched in it. Search marks lines, filters hide them. */
export class TranscriptModel {
  searchText = "";
  readonly speakerFilter = new Set<string>();
  onlyMentions = false;
  /** Lines of one speaker stand under one head. */
  groupLines = false;

  batches: TranscriptRow[][] = [];
  rowCount = 0;
  /** These three tell of the whole transcript. */
  speakers: TranscriptSpeaker[] = [];
  mentionCount = 0;
  totalLines = 0;
  matches: TranscriptMatch[] = [];
  currentMatch = -1;

  /** The list stays at its end. */
  following = true;
  /** They came while something else was read. */
  newLines = 0;
  needsScroll = false;
  scrollToRow = -1;
  /** It has the line that was to be seen last. */
  wantedBatch = -1;
  /** How often one was to be seen. */
  scrolls = 0;

  #seen = "";
  #filter: string | null = null;
  #lines = new WeakMap<CaptionEntry, Line & { message: string; myName: string }>();

  get hasFilters() {
    return this.speakerFilter.size > 0 || this.onlyMentions;
  }

  get currentMatchLabel() {
    return this.matches.length ? `${String(this.currentMatch + 1)} / ${String(this.matches.length)}` : "No results";
  }

  /** Takes in what is new. `version` says which lines these are. */
  update(entries: readonly CaptionEntry[], version: string, myName: string, isLive: boolean) {
    const filter = [...this.speakerFilter, this.onlyMentions].join("|");
    const state = [version, entries.length, myName, this.searchText, filter, this.groupLines].join("¦");
    if (state === this.#seen) return;
    this.#seen = state;

    const lines = entries.map((entry) => this.#lineOf(entry, myName));
    this.#count(lines);
    const shown = lines.filter(
      ({ speaker, mention }) =>
        (!this.speakerFilter.size || this.speakerFilter.has(speaker)) && (!this.onlyMentions || mention),
    );
    this.matches = findSearchMatches(
      shown.map(({ text }) => text),
      this.searchText,
    );
    if (!this.matches[this.currentMatch]) this.currentMatch = this.matches.length ? 0 : -1;
    this.#draw(shown);

    const growth = filter === (this.#filter ?? filter) ? shown.length - this.rowCount : 0;
    if (isLive && growth > 0 && this.following) this.needsScroll = true;
    else if (isLive && growth > 0 && this.rowCount) this.newLines += growth;
    this.rowCount = shown.length;
    this.#filter = filter;
    const wanted = this.needsScroll ? this.rowCount - 1 : this.scrollToRow;
    if (wanted < 0) return;
    this.wantedBatch = Math.floor(wanted / batch);
    this.scrolls++;
  }

  stepMatch(step: number) {
    const count = this.matches.length;
    if (!count) return;
    this.currentMatch = (this.currentMatch + step + count) % count;
    this.scrollToRow = this.matches[this.currentMatch]?.entry ?? -1;
    this.following = false;
    this.#seen = "";
  }

  toggleSpeaker(name: string) {
    if (!this.speakerFilter.delete(name)) this.speakerFilter.add(name);
  }

  clearFilters() {
    this.speakerFilter.clear();
    this.onlyMentions = false;
  }

  jumpToLive() {
    this.following = this.needsScroll = true;
    this.newLines = 0;
    this.#seen = "";
  }

  #count(lines: readonly Line[]) {
    const speakers = new Map<string, TranscriptSpeaker>();
    for (const { speaker: name, color } of lines) {
      const known = speakers.get(name);
      if (known) known.count++;
      else speakers.set(name, { name, count: 1, color });
    }
    this.speakers = [...speakers.values()];
    this.mentionCount = lines.filter(({ mention }) => mention).length;
    this.totalLines = lines.length;
  }

  /** Rows, and batches of them, that look as before stay the same. */
  #draw(lines: readonly Line[]) {
    const hits = Map.groupBy(this.matches, ({ entry }) => entry);
    const current = this.matches[this.currentMatch];
    const before = this.batches.flat();
    const rows = lines.map((line, index) => {
      const last = lines[index - 1];
      const head = !this.groupLines || last?.speaker !== line.speaker || line.time - last.time > longestPause;
      const row = { ...line, index, head, hits: hits.get(index), current };
      const known = before[index];
      return known && looks.every((part) => known[part] === row[part]) ? known : row;
    });
    this.batches = Array.from({ length: Math.ceil(rows.length / batch) }, (_, place) => {
      const these = rows.slice(place * batch, (place + 1) * batch);
      const known = this.batches[place];
      return known?.length === these.length && known.every((row, index) => row === these[index]) ? known : these;
    });
  }

  /** Of thousands of lines only those are read that are new. */
  #lineOf(entry: CaptionEntry, myName: string) {
    const known = this.#lines.get(entry);
    if (known?.message === entry.message && known.myName === myName) return known;
    const { message, time } = entry;
    const speaker = entry.peerName || unknownSpeaker;
    const text = stripTags(message);
    const mention = speaker !== myName && isMention(text, myName);
    const line = { speaker, color: nameColor(speaker), time, text, mention, message, myName };
    this.#lines.set(entry, line);
    return line;
  }
}

/** A line in parts, of which some were found. */
export function segments({ text, hits = [], current }: Pick<TranscriptRow, "text" | "hits" | "current">) {
  const parts: TranscriptSegment[] = [];
  const add = (from: number, to: number, hit?: TranscriptMatch) => {
    if (to > from) parts.push({ text: text.slice(from, to), hit: !!hit, current: !!hit && hit === current });
  };
  let place = 0;
  for (const hit of hits) {
    add(place, hit.start);
    add(hit.start, hit.end, hit);
    place = hit.end;
  }
  add(place, text.length);
  return parts;
}
