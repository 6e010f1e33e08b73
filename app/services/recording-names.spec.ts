/*
 * Checks how titles become file names, and that title, start and duration can be read back from
 * such a name.
 */
import { expect, it } from "vitest";
import { formatDurationLabel, readFileName } from "../../protocol/recording-name.ts";
import { cleanFileName, recordingFileName } from "./recording-names.ts";

// The 66 letters come from the limit of 200 bytes: 66 × 3 = 198, while 67 would take 201.
it.each([
  ["Q3: plan/review?", "Q3 plan review"],
  [" a\u0007 \t b ", "a b"],
  ["???", "Vimo meeting"],
  [".party", "party"],
  ["x".repeat(120), "x".repeat(90)],
  ["म".repeat(90), "म".repeat(66)], // three bytes a letter
  [`${"x".repeat(200)} - 13 Oct 2026, 01.15 PM`, `${"x".repeat(90)} - 13 Oct 2026, 01.15 PM`],
])("a file for %j is called %j", (name, cleaned) => expect(cleanFileName(name)).toBe(cleaned));

it.each([
  [9000, "9s"],
  [59_999, "1m 00s"],
  [3_725_000, "1h 02m"],
])("%d ms are %s", (duration, label) => expect(formatDurationLabel(duration)).toBe(label));

// Durations without a remainder, as the label drops it: 3,725,000 ms would come back as 3,720,000.
// With 0 there is no label.
it.each([9000, 65_000, 3_720_000, 0])("a file's name tells what it was built from (%d ms)", (durationMs) => {
  const startedAt = new Date(2026, 9, 13, 0, 15).getTime();
  const name = recordingFileName("Team - sync", startedAt, durationMs);
  expect(name).toContain("Team - sync - 13 Oct 2026, 12.15 AM");
  for (const fileName of [`${name}.mp4`, `${name} (2).mp4`])
    expect(readFileName(fileName)).toEqual({ title: "Team - sync", startedAt, durationMs });
  expect(readFileName("holiday.mp4")).toBeNull();
});
