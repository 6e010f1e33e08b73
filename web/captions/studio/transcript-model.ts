import { signal } from "@angular/core";
import type { CaptionEntry } from "../caption-lines.ts";
import { tintOf } from "../../core/look/avatar.ts";
import { stripTags, unknownSpeaker } from "../text/transcript-text.ts";
import { countSearchMatches, findSearchMatches, isMention } from "./transcript-search.ts";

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
  /** Whether the row shows who speaks. */
  head: boolean;
  /** Whether the text has my name in it. */
  mention: boolean;
}
/** What a search has found. Rows look for their own hits when they are drawn. */
interface Found {
  query: string;
  /** The number of hits up to the end of each row. */
  counts: readonly number[];
  /** The hit at which the user is. */
  current: number;
}
interface TranscriptSpeaker {
  name: string;
  count: number;
  color: string;
}
type Line = Pick<TranscriptRow, "speaker" | "color" | "time" | "text" | "mention">;

/** Rows in a group that is drawn together. A group without a change isn't looked at again. */
const batch = 20;
const longestPause = 90_000;
const looks = ["text", "speaker", "time", "head", "mention"] as const;
const nothing: Found = { query: "", counts: [], current: -1 };

/** What is shown of a transcript, with filters and a search. */
export class TranscriptModel {
  searchText = "";
  readonly speakerFilter = new Set<string>();
  onlyMentions = false;
  /** Whether lines of one speaker stand together. */
  groupLines = false;

  batches: TranscriptRow[][] = [];
  rowCount = 0;
  /** These three count the whole transcript, whatever the filters. */
  speakers: TranscriptSpeaker[] = [];
  mentionCount = 0;
  totalLines = 0;
  /** A signal, so that a search only redraws lines in sight. */
  readonly found = signal(nothing);

  /** Whether the list stays at its end. */
  following = true;
  /** The number of lines that have come while the user reads further up. */
  newLines = 0;
  needsScroll = false;
  scrollToRow = -1;
  /** The group with the row that was last scrolled to. */
  wantedBatch = -1;
  /** Counts how often a row was scrolled to. */
  scrolls = 0;

  #seen = "";
  #searched = "";
  #filter: string | null = null;
  #lines = new WeakMap<CaptionEntry, Line & { message: string; myName: string }>();

  get hasFilters() {
    return this.speakerFilter.size > 0 || this.onlyMentions;
  }

  get matchCount() {
    return this.found().counts.at(-1) ?? 0;
  }

  get currentMatchLabel() {
    return this.matchCount ? `${String(this.found().current + 1)} / ${String(this.matchCount)}` : "No results";
  }

  /** Updates the rows. `version` changes with the lines. */
  update(entries: readonly CaptionEntry[], version: string, myName: string, isLive: boolean) {
    const filter = [...this.speakerFilter, this.onlyMentions].join("|");
    const state = [version, entries.length, myName, filter, this.groupLines].join("¦");
    const hasNews = state !== this.#seen;
    if (hasNews) this.#read(entries, myName, filter, isLive);
    const isNewSearch = this.searchText !== this.#searched;
    if (hasNews || isNewSearch) this.#search(isNewSearch);
    this.#seen = state;
    this.#searched = this.searchText;
  }

  stepMatch(step: number) {
    const count = this.matchCount;
    if (!count) return;
    const current = (this.found().current + step + count) % count;
    this.found.update((found) => ({ ...found, current }));
    this.scrollToRow = this.found().counts.findIndex((end) => end > current);
    this.following = false;
    this.#want(this.scrollToRow);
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
    this.#want(this.rowCount - 1);
  }

  #read(entries: readonly CaptionEntry[], myName: string, filter: string, isLive: boolean) {
    const lines = entries.map((entry) => this.#lineOf(entry, myName));
    this.#count(lines);
    const shown = lines.filter(
      ({ speaker, mention }) =>
        (!this.speakerFilter.size || this.speakerFilter.has(speaker)) && (!this.onlyMentions || mention),
    );
    this.#draw(shown);
    const growth = filter === (this.#filter ?? filter) ? shown.length - this.rowCount : 0;
    if (isLive && growth > 0 && this.following) this.needsScroll = true;
    else if (isLive && growth > 0 && this.rowCount) this.newLines += growth;
    this.rowCount = shown.length;
    this.#filter = filter;
    if (this.needsScroll) this.#want(this.rowCount - 1);
  }

  #search(isNew: boolean) {
    const query = this.searchText;
    const texts = this.batches.flat().map(({ text }) => text);
    const counts = countSearchMatches(texts, query);
    const count = counts.at(-1) ?? 0;
    const { current } = this.found();
    this.found.set(count ? { query, counts, current: !isNew && current < count ? Math.max(0, current) : 0 } : nothing);
    if (isNew) this.stepMatch(0);
  }

  /** Draws the group of a row that is scrolled to. */
  #want(row: number) {
    this.wantedBatch = Math.floor(row / batch);
    this.scrolls++;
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

  /** Makes the groups of rows. Those that look as before stay the same objects. */
  #draw(lines: readonly Line[]) {
    const before = this.batches.flat();
    const rows = lines.map((line, index) => {
      const last = lines[index - 1];
      const head = !this.groupLines || last?.speaker !== line.speaker || line.time - last.time > longestPause;
      const row = { ...line, index, head };
      const known = before[index];
      return known && looks.every((part) => known[part] === row[part]) ? known : row;
    });
    this.batches = Array.from({ length: Math.ceil(rows.length / batch) }, (_, place) => {
      const these = rows.slice(place * batch, (place + 1) * batch);
      const known = this.batches[place];
      return known?.length === these.length && known.every((row, index) => row === these[index]) ? known : these;
    });
  }

  /** A line with what is shown of it. Only new ones are worked out. */
  #lineOf(entry: CaptionEntry, myName: string) {
    const known = this.#lines.get(entry);
    if (known?.message === entry.message && known.myName === myName) return known;
    const { message, time } = entry;
    const speaker = entry.peerName || unknownSpeaker;
    const text = stripTags(message);
    const mention = speaker !== myName && isMention(text, myName);
    const line = { speaker, color: tintOf(speaker), time, text, mention, message, myName };
    this.#lines.set(entry, line);
    return line;
  }
}

/** A line's text in parts, with the hits marked. */
export function segments({ text, index }: Pick<TranscriptRow, "text" | "index">, { query, counts, current }: Found) {
  const parts: TranscriptSegment[] = [];
  const add = (from: number, to: number, hit = false, isCurrent = false) => {
    if (to > from) parts.push({ text: text.slice(from, to), hit, current: isCurrent });
  };
  const [before = 0, end = 0] = [counts[index - 1], counts[index]];
  const hits = end > before ? findSearchMatches([text], query, end - before) : [];
  let place = 0;
  for (const [number, hit] of hits.entries()) {
    add(place, hit.start);
    add(hit.start, hit.end, true, before + number === current);
    place = hit.end;
  }
  add(place, text.length);
  return parts;
}
