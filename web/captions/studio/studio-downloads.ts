/*
 * Makes PDFs, text files and zip archives from transcripts and summaries. A single PDF passes
 * through one path that asks for its name, makes it and reports the outcome in a toast. An archive
 * asks nothing: it runs the same export methods one record at a time, but hands them a function
 * that collects each PDF in memory, and downloads the lot at the end. The busy flags are set only
 * while files are being made, not while a name is being asked.
 */
import { inject, Service } from "@angular/core";
import { type Zippable, zipSync } from "fflate";
import { formatInstant } from "../../core/dates/format.ts";
import { download } from "../../core/export/download.ts";
import { type Deliver, type PdfExportResult, PdfExportService } from "../../core/export/pdf-export-service.ts";
import type { StudioSummary } from "../ai/summary-records.ts";
import type { CaptionEntry } from "../caption-lines.ts";
import { buildExportFileName, sanitizeFileNamePart } from "../export/file-names.ts";
import { summaryPdfContent } from "../export/summary-pdf.ts";
import { captionLinesToText, stripTags, unknownSpeaker } from "../text/transcript-text.ts";
import { type CaptionGroup, wholeRoom } from "../transcripts-topic.ts";
import { StudioDialogs } from "./studio-dialogs.ts";
import { longDate, sectionOrder, StudioSummaries } from "./studio-summaries.ts";
import { linesOf, TranscriptStudioService } from "./transcript-studio.ts";

/** What a transcript's file says beside its lines. */
export interface TranscriptExportMeta {
  /** Null for the whole room. */
  group: CaptionGroup | null;
  label: string;
  date: number;
  customName?: string | undefined;
}

const longestName = 200;
const moment = "MMM d, yyyy, hh:mm a";

/** Transcripts and summaries as files. One PDF and one archive of each kind are made at a time. */
@Service()
export class StudioDownloads {
  readonly #studio = inject(TranscriptStudioService);
  readonly #summaries = inject(StudioSummaries);
  readonly #dialogs = inject(StudioDialogs);
  readonly #pdf = inject(PdfExportService);
  /**
   * Transcripts and summaries share the flag for single PDFs, so one blocks the other. Each kind
   * of archive has its own flag and can be made beside the rest.
   */
  readonly isBusy = { pdf: false, zipT: false, zipS: false };

  async downloadTranscriptPdf(entries: readonly CaptionEntry[], meta: TranscriptExportMeta) {
    if (!entries.length || this.isBusy.pdf) return;
    await this.#downloadPdf("Download transcript", this.#transcriptFile(meta), (fileName) =>
      this.#exportTranscript(entries, meta, fileName),
    );
  }

  async downloadTranscriptText(entries: readonly CaptionEntry[], meta: TranscriptExportMeta) {
    if (!entries.length) return;
    // Without the group, the proposed name gets an empty group id and relies on the label. A .pdf
    // ending is cut off in #askFileName before .txt is added.
    const proposed = this.#transcriptFile({ ...meta, group: null });
    const name = await this.#askFileName("Download transcript", proposed, ".txt");
    if (name === null) return;
    download(new Blob([captionLinesToText(entries)], { type: "text/plain;charset=utf-8" }), name);
    this.#dialogs.toast(`Downloaded ${name}`, "success");
  }

  async downloadSummaryPdf(summary: StudioSummary) {
    // A summary that is dispatching or has failed can still be downloaded, with whatever sections
    // it has so far.
    if (summary.status === "analyzing" || this.isBusy.pdf) return;
    await this.#downloadPdf("Download summary", this.#summaryFile(summary), (fileName) =>
      this.#exportSummary(summary, fileName),
    );
  }

  async downloadAllTranscripts() {
    // Empty snapshots are left out first, so the number in the toast counts only transcripts that
    // became PDFs.
    const saved = this.#studio.snapshots.filter(({ entries }) => entries.length);
    await this.#downloadZip("zipT", "Transcripts", saved, (snapshot, add) => {
      const { entries, groupId, groupName, customName, savedAt: date } = snapshot;
      const label = customName?.trim() || groupName;
      // A snapshot stores the whole room under a group id of its own, while the export expects
      // null for it and then writes "All groups".
      const group = groupId === wholeRoom ? null : { id: groupId, name: groupName };
      const fileName = this.#transcriptFile({ group, label, date, customName });
      const meta = { group, label: this.#studio.snapshotName(snapshot), date };
      return this.#exportTranscript(entries, meta, fileName, add);
    });
  }

  async downloadAllSummaries() {
    // Stricter than the single download: an archive takes finished summaries only.
    const done = this.#summaries.summaries.filter(({ status }) => status === "done");
    await this.#downloadZip("zipS", "Summaries", done, (summary, add) =>
      this.#exportSummary(summary, this.#summaryFile(summary), add),
    );
  }

  #exportTranscript(
    entries: readonly CaptionEntry[],
    { group, label }: TranscriptExportMeta,
    fileName: string,
    deliver?: Deliver,
  ) {
    // The set keeps each name once, in the order of first speaking. Lines without a name share one
    // entry.
    const speakers = new Set(entries.map(({ peerName }) => peerName || unknownSpeaker));
    // The heading has the date of the first line, while the details give the time of the download.
    return this.#pdf.exportTranscript({
      ccData: entries,
      cleanHtml: stripTags,
      meetingTitle: this.#studio.eventName || "Vimo Transcript",
      meetingDateText: longDate(entries[0]?.time ?? Date.now()),
      fileName,
      details: [
        { label: "Transcript", value: label },
        { label: "Group", value: group ? `${group.name || "Unnamed group"} (${group.id})` : "All groups" },
        { label: "Downloaded", value: formatInstant(Date.now(), moment) },
        { label: "Lines", value: String(entries.length) },
        { label: "Speakers", value: [...speakers].join(", "), wide: true },
      ],
      deliver,
    });
  }

  #exportSummary(summary: StudioSummary, fileName: string, deliver?: Deliver) {
    const { title, sourceLabel, lineCount, groupName, createdAt, sectionResults } = summary;
    const details = [
      { label: "Summary", value: title },
      { label: "Source", value: `${sourceLabel} (${linesOf(lineCount)})` },
      { label: "Group", value: groupName },
      { label: "Created", value: formatInstant(createdAt, moment) },
    ];
    return this.#pdf.buildAndDownload(summaryPdfContent(sectionOrder, sectionResults), {
      meetingTitle: this.#studio.eventName || title,
      meetingDateText: longDate(createdAt),
      fileName,
      details,
      deliver,
    });
  }

  #transcriptFile({ group, label, date, customName }: TranscriptExportMeta) {
    const { eventName } = this.#studio;
    const named = { id: group?.id ?? "", name: label };
    // A custom name replaces the whole built name. When nothing of it is left after cleaning,
    // fileNamed gives null and the built name is used.
    return fileNamed(customName) ?? buildExportFileName({ kind: "Transcript", eventName, group: named, date });
  }

  /** A summary's file. The times in its label are left out, as the file's name has one. */
  #summaryFile({ renamed, title, sourceLabel, createdAt: date }: StudioSummary) {
    const { eventName } = this.#studio;
    // The label "Design · 10:00" gives "Design"; a label without the separator is used whole.
    const [name = ""] = sourceLabel.split(" · ");
    const own = buildExportFileName({ kind: "Summary", eventName, group: { id: "", name }, date });
    // Only a title that the user chose names the file. A default title falls back to the built
    // name.
    return (renamed ? fileNamed(title) : null) ?? own;
  }

  /** Asks for the file's name. Resolves with null when it was cancelled. */
  async #askFileName(title: string, proposed: string, suffix: ".pdf" | ".txt") {
    // The ending is shown apart from the editable name, so "Plan.pdf" is asked as "Plan" and
    // becomes "Plan.pdf" or "Plan.txt" afterwards.
    const base = proposed.replace(/\.pdf$/i, "");
    const name = await this.#dialogs.askFileName(title, base, suffix);
    // What was typed is cleaned here, and the proposed name stands in when nothing is left of it.
    return name === null ? null : (sanitizeFileNamePart(name, longestName) || base) + suffix;
  }

  async #downloadPdf(title: string, proposed: string, make: (fileName: string) => Promise<PdfExportResult>) {
    const name = await this.#askFileName(title, proposed, ".pdf");
    // Checked again because another PDF may have begun while the question was open. Nothing is
    // awaited between this check and setting the flag, so two calls can't both pass.
    if (name === null || this.isBusy.pdf) return;
    this.isBusy.pdf = true;
    try {
      const result = await make(name);
      this.#dialogs.toast(`Downloaded ${name}`, "success");
      this.#notifyDegraded(result);
    } catch {
      this.#dialogs.toast("The PDF could not be made. Download it as text instead", "error");
    } finally {
      // Freed after a failure too, or no further PDF could be made.
      this.isBusy.pdf = false;
    }
  }

  /** Downloads several PDFs as one archive. */
  async #downloadZip<T>(
    busy: "zipT" | "zipS",
    kind: "Transcripts" | "Summaries",
    all: readonly T[],
    make: (one: T, add: Deliver) => Promise<unknown>,
  ) {
    if (!all.length || this.isBusy[busy]) return;
    this.isBusy[busy] = true;
    const files: Zippable = {};
    const add = async (pdf: Blob, fileName: string) => {
      // The key is worked out before the bytes are awaited, so the name isn't yet taken in files
      // during that wait.
      files[unique(files, fileName)] = new Uint8Array(await pdf.arrayBuffer());
    };
    try {
      // One after the other, because unique sees only names that are already filled in. Two PDFs
      // with the same name made at once could get the same key, and one would be lost. If one of
      // them fails, the loop ends and no partial archive is downloaded.
      for (const one of all) await make(one, add);
      const event = sanitizeFileNamePart(this.#studio.eventName, 40) || "Event";
      // Level 0 stores the PDFs without compressing them again.
      const archive = new Blob([zipSync(files, { level: 0 })], { type: "application/zip" });
      download(archive, `Vimo_${kind}_${event}_${formatInstant(Date.now(), "yyyy-MM-dd_HH-mm-ss")}.zip`);
      // One file reads "1 summary", three read "3 summaries".
      const words = all.length === 1 ? { Transcripts: "transcript", Summaries: "summary" }[kind] : kind.toLowerCase();
      this.#dialogs.toast(`Downloaded ${String(all.length)} ${words} as a zip`, "success");
    } catch (error) {
      console.error("[CC] studio: no archive:", error);
      this.#dialogs.toast("The archive could not be made. Download them one by one", "error");
    } finally {
      this.isBusy[busy] = false;
    }
  }

  #notifyDegraded({ scriptTextDropped, replacedWords }: PdfExportResult) {
    // At most one of the two notices is shown, and missing script text goes before replaced words.
    if (scriptTextDropped) this.#dialogs.toast("Text in some scripts may be missing from the PDF", "warning");
    else if (replacedWords)
      this.#dialogs.toast(`${String(replacedWords)} words could not be drawn in the PDF and were replaced`);
  }
}

const fileNamed = (name: string | undefined) => {
  const base = sanitizeFileNamePart(name, longestName);
  // Null rather than an empty string, so that callers can fall back with ??.
  return base ? `${base}.pdf` : null;
};

/**
 * Finds a free name in the archive: a second "Plan.pdf" becomes "Plan_2.pdf" and a third
 * "Plan_3.pdf". The name has to end in ".pdf", since the number goes before that ending.
 */
function unique(taken: object, fileName: string) {
  let name = fileName;
  for (let number = 2; Object.hasOwn(taken, name); number++)
    name = fileName.replace(/\.pdf$/, `_${String(number)}.pdf`);
  return name;
}
