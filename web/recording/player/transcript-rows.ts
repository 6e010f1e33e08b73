import type { TranscriptLine } from "../../../protocol/bridge.ts";
import { tintOf } from "../../core/look/avatar.ts";
import { nameInitial } from "../../core/look/name-initial.ts";
import { formatClockLabel } from "../transcript-formats.ts";

export interface TextPart {
  text: string;
  /** Which hit of the search it is, counted from the top; 0 for what lies between. */
  match: number;
}

export interface TranscriptLineView {
  line: TranscriptLine;
  clock: string;
  initials: string;
  tint: string;
  parts: TextPart[];
}

/** The lines with their texts cut at what is searched for, in any letter case. */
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
