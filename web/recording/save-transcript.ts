import type { TranscriptLine } from "../../protocol/bridge.ts";
import { startStamp } from "../../protocol/recording-name.ts";
import { download } from "../core/export/download.ts";
import { buildSrtText, buildTextTranscript } from "./transcript-formats.ts";

export type TranscriptFormat = "srt" | "txt";

export function saveTranscript(
  { title, startedAt }: { title: string; startedAt: number },
  lines: readonly TranscriptLine[],
  format: TranscriptFormat,
) {
  const text = format === "srt" ? buildSrtText(lines) : buildTextTranscript(title, lines);
  const name = `${title} - ${startStamp(startedAt)} transcript`.replace(/[<>:"/\\|?*]/g, " ");
  download(new Blob([text], { type: "text/plain" }), `${name}.${format}`);
}
