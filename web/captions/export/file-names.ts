import { formatInstant } from "../../core/dates/format.ts";

/** A text as a part of a file's name that every system accepts, with `most` letters at most. */
export function sanitizeFileNamePart(text: string | null | undefined, most: number) {
  const dashed = (text ?? "")
    .replace(/[\\/:*?"<>|\u0000-\u001F]/g, "")
    .trim()
    .replace(/\s+/g, "-")
    .replace(/-{2,}/g, "-");
  return Array.from(dashed)
    .slice(0, most)
    .join("")
    .replace(/^[-.]+|[-.]+$/g, "");
}

interface ExportFileNameInput {
  kind: "Transcript" | "Summary";
  eventName: string;
  /** Null for all groups. */
  group: { id: string; name: string } | null;
  date: Date | number;
}

/** "Vimo_Transcript_Weekly-Sync_Team-A-g42_2024-03-05_09-07-03.pdf" */
export function buildExportFileName({ kind, eventName, group, date }: ExportFileNameInput) {
  const event = sanitizeFileNamePart(eventName, 40) || "Event";
  const id = sanitizeFileNamePart(group?.id, 16);
  const name = group ? sanitizeFileNamePart(group.name, 30) || "Group" : "All-Groups";
  const parts = ["Vimo", kind, event, id ? `${name}-${id}` : name, formatInstant(date, "yyyy-MM-dd_HH-mm-ss")];
  return `${parts.join("_")}.pdf`;
}
