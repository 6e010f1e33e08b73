import type { TranscriptLine } from "../../protocol/bridge.ts";
import { formatClockLabel, twoDigits } from "../core/dates/clock-labels.ts";

type Lines = readonly TranscriptLine[];

const shortestCue = 1000;
const longestCue = 7000;
const lastCue = 4000;

const units = ["B", "KB", "MB", "GB", "TB"] as const;

/** "512 B", "1.5 MB" or "15 MB" */
export function formatSizeLabel(bytes: number) {
  if (!bytes) return "0 B";
  const unit = Math.min(Math.floor(Math.log(bytes) / Math.log(1024)), units.length - 1);
  const size = bytes / 1024 ** unit;
  return `${size.toFixed(size >= 10 || unit < 2 ? 0 : 1)} ${units[unit] ?? ""}`;
}

/** Subtitles for any player. */
export const buildSrtText = (lines: Lines) =>
  lines.map((_, index) => `${String(index + 1)}\n${cue(lines, index, ",")}\n`).join("\n");

/** Subtitles for the page's own player. */
export const buildVttText = (lines: Lines) =>
  ["WEBVTT\n", ...lines.map((_, index) => `${cue(lines, index, ".")}\n`)].join("\n");

function cue(lines: Lines, index: number, separator: string) {
  const { t = 0, speaker = "", text = "" } = lines[index] ?? {};
  const next = lines[index + 1];
  const end = t + (next ? Math.min(Math.max(next.t - t, shortestCue), longestCue) : lastCue);
  const words = (speaker ? `${speaker}: ${text}` : text).replace(/\s+/g, " ");
  // Speech must not contain the file's own signs.
  const safe = words.replaceAll("-->", "→").replaceAll("<", "‹");
  return `${cueTimestamp(t, separator)} --> ${cueTimestamp(end, separator)}\n${safe}`;
}

function cueTimestamp(milliseconds: number, separator: string) {
  const total = Math.max(0, Math.round(milliseconds));
  const parts = [Math.floor(total / 3_600_000), Math.floor(total / 60_000) % 60, Math.floor(total / 1000) % 60];
  return parts.map(twoDigits).join(":") + separator + String(total % 1000).padStart(3, "0");
}

export interface TranscriptGroup {
  /** Empty for what was said outside groups. */
  key: string;
  group: string;
  lines: TranscriptLine[];
}

/** Lines by group, in the order in which these first speak. */
export function groupTranscriptLines(lines: Lines): TranscriptGroup[] {
  const groups = [...Map.groupBy(lines, transcriptGroupKey)];
  const named = groups.map(([key]) => key).filter(Boolean);
  const taken = new Map<string, number>();
  return groups.map(([key, lines]) => {
    const name = lines.findLast(({ groupName }) => groupName.trim())?.groupName.trim();
    const label = key ? name || `Group ${String(named.indexOf(key) + 1)}` : "No group";
    const count = (taken.get(label) ?? 0) + 1;
    taken.set(label, count);
    return { key, group: count > 1 ? `${label} (${String(count)})` : label, lines };
  });
}

/** The key of a group: its id, or else its name. */
export const transcriptGroupKey = ({ groupId, groupName }: TranscriptLine) =>
  groupId.trim() || (groupName.trim() && `name:${groupName.trim()}`);

/** A transcript as text, by group if there are several. */
export function buildTextTranscript(title: string, lines: Lines) {
  const write = ({ t, speaker, text }: TranscriptLine) => `[${formatClockLabel(t)}] ${speaker || "Speaker"}: ${text}`;
  const groups = groupTranscriptLines(lines);
  const parts =
    groups.filter(({ key }) => key).length > 1
      ? groups.flatMap(({ group, lines }) => [`===== ${group} =====`, "", ...lines.map(write), ""]).slice(0, -1)
      : lines.map(write);
  return [title, "", ...parts, ""].join("\r\n");
}

/** The index of the last line that has begun at this time; -1 before the first. Lines must be in order. */
export const lastLineAtOrBefore = (lines: Lines, time: number) => lines.findLastIndex(({ t }) => t <= time);
