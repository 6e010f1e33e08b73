/*
 * Turns a recording's lines into a download in one of three formats. Both text formats are built
 * in memory and downloaded at once, while the PDF is awaited from an injected service and reports
 * its failure in a toast. All three share one file name, made from the title and the start time.
 */
import { inject, Service } from "@angular/core";
import type { TranscriptLine } from "../../protocol/bridge.ts";
import { startStamp } from "../../protocol/recording-name.ts";
import { formatInstant } from "../core/dates/format.ts";
import { download } from "../core/export/download.ts";
import { PdfExportService } from "../core/export/pdf-export-service.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { buildSrtText, buildTextTranscript, groupTranscriptLines } from "./transcript-formats.ts";

export type TranscriptFormat = "pdf" | "srt" | "txt";
type Lines = readonly TranscriptLine[];

/** Saves a recording's transcript as a file. It also says what went wrong. */
@Service()
export class SaveTranscript {
  readonly #pdfExport = inject(PdfExportService);
  readonly #toast = inject(ToastService);

  async save(recording: { title: string; startedAt: number }, lines: Lines, format: TranscriptFormat) {
    const { title, startedAt } = recording;
    // Characters that Windows forbids in file names become spaces, so a title "Q1/Q2" gives "Q1
    // Q2". The title printed inside the transcript keeps them.
    const name = `${title} - ${startStamp(startedAt)} transcript`.replace(/[<>:"/\\|?*]/g, " ");
    const saveText = (text: string) => download(new Blob([text], { type: "text/plain" }), `${name}.${format}`);
    if (format === "srt") saveText(buildSrtText(lines));
    else if (format === "txt") saveText(buildTextTranscript(title, lines));
    else
      try {
        await this.#pdfExport.exportTranscript({
          ccData: entriesOf(lines),
          cleanHtml: (text) => text,
          meetingTitle: title,
          meetingDateText: formatInstant(startedAt, "EEEE, dd MMMM yyyy"),
          fileName: `${name}.pdf`,
        });
      } catch {
        this.#toast.toast("Could not save the transcript. Please try again.", ToastKind.Danger, 4000);
      }
  }
}

/** The lines, by group if there are several. */
function entriesOf(lines: Lines) {
  const groups = groupTranscriptLines(lines);
  // Lines outside groups have an empty key and don't count here. One named group plus ungrouped
  // lines therefore stays a single list in its original order, without group names.
  const hasGroups = groups.filter(({ key }) => key).length > 1;
  return (hasGroups ? groups : [{ group: "", lines }]).flatMap(({ group, lines }) =>
    lines.map(({ speaker: peerName, at: time, text: message }) => ({ peerName, time, message, group })),
  );
}
