import type { TranscriptLine } from "../../../protocol/bridge.ts";
import { formatClockLabel } from "../../core/dates/clock-labels.ts";
import { tintOf } from "../../core/look/avatar.ts";
import { nameInitial } from "../../core/look/name-initial.ts";

export interface TextPart {
  text: string;
  /** The number of the hit, counted from the top; 0 for text between hits. */
  match: number;
}

export interface TranscriptLineView {
  line: TranscriptLine;
  clock: string;
  initials: string;
  tint: string;
  parts: TextPart[];
}

/** Lines with their texts cut at the hits, in any letter case. */
export function rowsOf(lines: readonly TranscriptLine[], searchTerm: string): TranscriptLineView[] {
  const term = searchTerm.trim();
  const pattern = term && new RegExp(`(${term.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&")})`, "giu");
  let match = 0;
  return lines.map((line) => ({
    line,
    clock: formatClockLabel(line.t),
    initials: nameInitial(line.speaker).toLocaleUpperCase() || "?",
    tint: tintOf(line.speaker),
    parts: pattern
      ? line.text.split(pattern).map((text, index) => ({ text, match: index % 2 ? ++match : 0 }))
      : [{ text: line.text, match: 0 }],
  }));
}
