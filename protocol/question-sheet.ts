import * as v from "valibot";
import { between, count, eventNumber, shortText } from "./texts.ts";

const cell = v.nullable(shortText(3000, "Use shorter texts"));

/** A question as a row of a spreadsheet: the texts of its cells, in the order of the columns. */
export const sheetCells = {
  questionText: cell,
  questionImage: cell,
  questionVideo: cell,
  startTime: cell,
  endTime: cell,
  optionA: cell,
  optionAImage: cell,
  optionB: cell,
  optionBImage: cell,
  optionC: cell,
  optionCImage: cell,
  optionD: cell,
  optionDImage: cell,
  correctOption: cell,
  /** The time to answer, in words or in milliseconds. */
  time: v.union([between(-1e15, 1e15), cell]),
};
export type SheetField = keyof typeof sheetCells;

export const mostRows = 50;
export const sheetRow = v.object({ ...sheetCells, eventId: eventNumber, triviaType: v.literal("normal") });
export interface SheetRow extends v.InferOutput<typeof sheetRow> {}

/** A row with what the platform says of it. */
export const judgedRow = v.object({
  ...sheetRow.entries,
  validRow: v.picklist([0, 1]),
  /** 1 when the event or an earlier row has this question already. */
  duplicateRow: v.picklist([0, 1]),
  /** What is wrong with it, in words for the host. */
  problem: v.optional(shortText(5000), ""),
});
export interface JudgedRow extends v.InferOutput<typeof judgedRow> {}

const rows = count(mostRows);
/** How many rows of a file are valid, and how many aren't. One can be both invalid and a duplicate. */
export const questionImportLog = v.object({
  fileName: shortText(255),
  validData: rows,
  inValidData: rows,
  duplicateData: rows,
  totalData: rows,
});
export interface QuestionImportLog extends v.InferOutput<typeof questionImportLog> {}

/** A file that was checked for an event. */
export const keptImportLog = v.object({
  uploadId: v.number(),
  eventId: eventNumber,
  uploadedAt: v.number(),
  ...questionImportLog.entries,
});
export interface KeptImportLog extends v.InferOutput<typeof keptImportLog> {}

/** Milliseconds for "45 Sec", "2 min" or "1 Min 30 Sec", or null for anything else. */
export function answerTimeOf(text: string) {
  const written = text.trim();
  const form = /^(?:(\d+)\s*min(?:utes?|s)?\b)?\s*(?:(\d+)\s*sec(?:onds?|s)?\b)?\.?$/i;
  const [, minutes, seconds] = (written.length <= 40 && form.exec(written)) || [];
  return (minutes ?? seconds) ? (Number(minutes ?? 0) * 60 + Number(seconds ?? 0)) * 1000 : null;
}

/** The time in such words. */
export function answerTimeText(milliseconds: number) {
  const [minutes, seconds] = [Math.floor(milliseconds / 60_000), Math.floor(milliseconds / 1000) % 60];
  const parts = [minutes && `${String(minutes)} Min`, seconds && `${String(seconds)} Sec`];
  return parts.filter(Boolean).join(" ") || "0 Sec";
}
