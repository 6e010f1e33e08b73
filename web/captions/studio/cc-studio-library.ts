/*
 * Lists the saved transcripts and the summaries, filtered by one search text. Each change
 * detection run compares a signature of the query and both sources, and builds the two lists again
 * when it differs. The tab chosen in the studio decides which of the two the download button, its
 * busy state and its availability refer to. Opening, summarizing, downloading and copying are
 * passed on to the studio services.
 */
import { ChangeDetectionStrategy, Component, type DoCheck, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { isRunning, type StudioSummary } from "../ai/summary-records.ts";
import { stripTags, unknownSpeaker } from "../text/transcript-text.ts";
import { calendarLabel } from "../text/transcript-times.ts";
import { type CaptionSnapshot, wholeRoom } from "../transcripts-topic.ts";
import { StudioDialogs } from "./studio-dialogs.ts";
import { StudioDownloads } from "./studio-downloads.ts";
import { StudioSummaries } from "./studio-summaries.ts";
import { countSearchMatches, findSearchMatches } from "./transcript-search.ts";
import { linesOf, TranscriptStudioService } from "./transcript-studio.ts";

interface LibraryTranscriptItem {
  snap: CaptionSnapshot;
  name: string;
  meta: string;
  /**
   * Matches in the lines themselves. It is 0 for a transcript that is listed because of its name.
   */
  hits: number;
  /** The first hit, with the text around it. */
  snippet: { speaker: string; before: string; hit: string; after: string } | null;
}
interface LibrarySummaryItem {
  run: StudioSummary;
  meta: string;
}

/**
 * Characters of text shown in a snippet before and after the hit.
 */
const before = 28;
const after = 48;

/** Everything that was saved and summed up in this event, with a search. */
@Component({
  selector: "cc-studio-library",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatDivider,
    MatIcon,
    MatIconButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
    SearchField,
  ],
  templateUrl: "./cc-studio-library.html",
  styleUrl: "./cc-studio-library.css",
})
export class StudioLibrary implements DoCheck {
  readonly studio = inject(TranscriptStudioService);
  readonly summaries = inject(StudioSummaries);
  readonly downloads = inject(StudioDownloads);
  readonly #dialogs = inject(StudioDialogs);
  readonly isRunning = isRunning;
  query = "";
  transcripts: LibraryTranscriptItem[] = [];
  summaryItems: LibrarySummaryItem[] = [];
  #signature = "";

  ngDoCheck() {
    const snapshots = this.studio.snapshots;
    // Holds what can change the lists: the query, the number of lines and name of a transcript,
    // and the title and status of a summary. A summary's text is searched once it is done, so its
    // status stands in for the text. Searching everything at each check would be costly.
    const signature = JSON.stringify([
      this.query,
      snapshots.map(({ id, entries, customName }) => [id, entries.length, customName]),
      this.summaries.summaries.map(({ id, title, status }) => [id, title, status]),
    ]);
    if (signature === this.#signature) return;
    this.#signature = signature;
    const query = this.query.trim();
    // A transcript stays when a line or its name matches. The snippet is made beforehand, as the
    // filter needs the hits.
    this.transcripts = snapshots
      .map((snap) => this.#itemOf(snap, query))
      .filter(({ name, hits }) => hits || isFoundIn(name, query));
    // Summaries are matched as plain lower-case text. An empty query is part of any text, so all
    // of them stay.
    this.summaryItems = this.summaries.summaries
      .filter((run) => this.#textOf(run).includes(query.toLowerCase()))
      .map((run) => ({
        run,
        meta: `${linesOf(run.lineCount)} · ${run.sourceLabel} · ${calendarLabel(run.createdAt)}`,
      }));
  }

  get showsTranscripts() {
    return this.studio.libraryTab === "transcripts";
  }

  get isBusy() {
    // Transcripts and summaries have separate busy flags, so packing one kind does not block the
    // button on the other tab.
    return this.downloads.isBusy[this.showsTranscripts ? "zipT" : "zipS"];
  }

  get canDownloadAll() {
    // One saved transcript is enough, but a summary has to be done: those still running or failed
    // do not count.
    return this.showsTranscripts
      ? this.studio.snapshots.length > 0
      : this.summaries.summaries.some(({ status }) => status === "done");
  }

  downloadAll() {
    return this.showsTranscripts ? this.downloads.downloadAllTranscripts() : this.downloads.downloadAllSummaries();
  }

  openTranscript({ snap }: LibraryTranscriptItem) {
    // The search goes along, so the reader opens with the same matches. It has to be set before
    // the snapshot is opened.
    this.studio.pendingSearch = this.query.trim();
    this.studio.openSnapshot(snap.id);
  }

  summarizeTranscript({ snap: { entries, groupId, groupName }, name }: LibraryTranscriptItem) {
    this.summaries.summarize(entries, name, { id: groupId, name: groupName });
  }

  downloadTranscript({ snap: { entries, groupId, groupName, savedAt, customName } }: LibraryTranscriptItem) {
    // A transcript of the whole room is exported without a group. A custom name that is empty or
    // all spaces gives way to the group's name in the label.
    const group = groupId === wholeRoom ? null : { id: groupId, name: groupName };
    const label = customName?.trim() || groupName;
    return this.downloads.downloadTranscriptPdf(entries, { group, label, date: savedAt, customName });
  }

  copySummary(summary: StudioSummary) {
    return this.#dialogs.copy(this.summaries.summaryText(summary), "Summary");
  }

  /**
   * Builds one row. Tags are stripped before the search, so positions refer to the text that is
   * shown and markup gives no hits.
   */
  #itemOf(snap: CaptionSnapshot, query: string): LibraryTranscriptItem {
    const texts = snap.entries.map(({ message }) => stripTags(message));
    // The last count is taken as the total; a transcript without lines gives 0.
    const hits = countSearchMatches(texts, query).at(-1) ?? 0;
    // One match is enough for the snippet, so the search is told to stop at the first.
    const [first] = hits ? findSearchMatches(texts, query, 1) : [];
    const text = texts[first?.entry ?? 0] ?? "";
    // Example: a hit at 40 to 45 in a text of 200 characters shows 12 to 40 before it and 45 to 93
    // after it, with "…" on both sides. A hit at 28 or earlier has no "…" in front. A cut can
    // split an emoji, which takes two code units, so a loose half at either outer edge is removed.
    return {
      snap,
      name: this.studio.snapshotName(snap),
      meta: `${linesOf(snap.entries.length)} · ${snap.groupName} · ${calendarLabel(snap.savedAt)}`,
      hits,
      snippet: first
        ? {
            speaker: snap.entries[first.entry]?.peerName || unknownSpeaker,
            before:
              (first.start > before ? "…" : "") +
              text.slice(Math.max(0, first.start - before), first.start).replace(/^[\uDC00-\uDFFF]/, ""),
            hit: text.slice(first.start, first.end),
            after:
              text.slice(first.end, first.end + after).replace(/[\uD800-\uDBFF]$/, "") +
              (first.end + after < text.length ? "…" : ""),
          }
        : null,
    };
  }

  #textOf(summary: StudioSummary) {
    const { title, sourceLabel, status } = summary;
    // The text is put together for finished summaries; others are found by title and source. All
    // of it is lower-cased to match the query.
    const text = status === "done" ? this.summaries.summaryText(summary) : "";
    return `${title} ${sourceLabel} ${text}`.toLowerCase();
  }
}
