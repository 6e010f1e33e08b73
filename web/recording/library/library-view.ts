/*
 * Turns the stored recordings into what the library draws. findRecordings filters by title and
 * sorts; groupRecordings then splits that result into cards under titles without sorting again, so
 * it relies on the order it receives. Both should get the same sort option, as it holds the order
 * and also tells whether titles by date make sense. The summary is worked out separately from
 * whichever recordings it is given.
 */
import { differenceInCalendarDays, isSameMonth } from "date-fns";
import type { PublicRecording } from "../../../protocol/bridge.ts";
import { formatDurationLabel } from "../../../protocol/recording-name.ts";
import { dayOf } from "../../core/dates/days.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { formatSizeLabel } from "../transcript-formats.ts";

type Order = (one: PublicRecording, other: PublicRecording) => number;

/**
 * The library starts with the first entry, so the order here matters beyond the menu.
 */
export const sortOptions = [
  { key: "newest", label: "Newest first", isByDate: true, order: (a, b) => b.startedAt - a.startedAt },
  { key: "oldest", label: "Oldest first", isByDate: true, order: (a, b) => a.startedAt - b.startedAt },
  { key: "longest", label: "Longest", isByDate: false, order: (a, b) => b.durationMs - a.durationMs },
  { key: "largest", label: "Largest", isByDate: false, order: (a, b) => b.sizeBytes - a.sizeBytes },
] as const satisfies readonly { key: string; label: string; isByDate: boolean; order: Order }[];
export type SortOption = (typeof sortOptions)[number];

export interface RecordingCard {
  recording: PublicRecording;
  durationLabel: string;
  dateLabel: string;
  sizeLabel: string;
}

export interface RecordingGroup {
  /** The group's title; empty if the order isn't by date. */
  label: string;
  cards: RecordingCard[];
}

/** The recordings with these words in their title. */
export function findRecordings(recordings: readonly PublicRecording[], search: string, { order }: SortOption) {
  // filter returns a new array, so sorting in place leaves the caller's list as it was.
  return recordings.filter(({ title }) => isFoundIn(title, search)).sort(order);
}

export function groupRecordings(found: readonly PublicRecording[], { isByDate }: SortOption) {
  // Read once, so that recordings of one call are compared with the same day even if midnight
  // passes meanwhile.
  const now = Date.now();
  // Map.groupBy keeps groups in the order of their first member, so they follow the sorting. In an
  // order that isn't by date everything lands in one group, and no recordings give no group.
  const byLabel = Map.groupBy(found, ({ startedAt }) => (isByDate ? groupLabel(startedAt, now) : ""));
  return [...byLabel].map(([label, members]): RecordingGroup => ({ label, cards: members.map(toCard) }));
}

export function summaryOf(recordings: readonly PublicRecording[]) {
  // A recording whose file is gone is counted but adds no size: with 5 MB present and 3 MB
  // missing, the summary tells of 2 recordings and 5 MB.
  const size = recordings.reduce((total, { sizeBytes, fileExists }) => total + (fileExists ? sizeBytes : 0), 0);
  return `${String(recordings.length)} recording${recordings.length === 1 ? "" : "s"} · ${formatSizeLabel(size)}`;
}

function toCard(recording: PublicRecording): RecordingCard {
  const { durationMs, sizeBytes, startedAt } = recording;
  return {
    recording,
    durationLabel: durationMs ? formatDurationLabel(durationMs) : "",
    dateLabel: formatInstant(startedAt, "d MMM yyyy, h:mm a"),
    sizeLabel: sizeBytes ? formatSizeLabel(sizeBytes) : "",
  };
}

function groupLabel(startedAt: number, now: number) {
  const [day, today] = [dayOf(startedAt), dayOf(now)];
  // Counts changes of date, not spans of 24 hours: at 1:00, a recording from 23:00 the evening
  // before is 1 day back. A start in the future gives a negative number and falls under "Today".
  const days = differenceInCalendarDays(today, day);
  if (days <= 0) return "Today";
  if (days === 1) return "Yesterday";
  if (days < 7) return "Earlier this week";
  // Reached from 7 days back. On the 20th, a recording from the 10th is "Earlier this month",
  // while one from the 28th of the month before gets its month and year.
  return isSameMonth(day, today) ? "Earlier this month" : formatInstant(startedAt, "MMMM yyyy");
}
