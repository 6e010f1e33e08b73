/*
 * Keeps the look of transcripts in localStorage and checks it on reading. Each field falls back by
 * itself: an unknown textSize becomes "sm" while a valid showTimes beside it is kept.
 */
import * as v from "valibot";

const key = "ccStudio.view.v1";

export const textSizes = [
  { id: "sm", label: "Compact" },
  { id: "md", label: "Comfortable" },
  { id: "lg", label: "Large" },
] as const;

/** How this device's user likes transcripts to look. */
const viewPrefs = v.object({
  showTimes: v.fallback(v.boolean(), true),
  groupLines: v.fallback(v.boolean(), false),
  textSize: v.fallback(v.picklist(textSizes.map(({ id }) => id)), "sm"),
});
export type TranscriptViewPrefs = v.InferOutput<typeof viewPrefs>;

export function loadViewPrefs() {
  try {
    // Broken JSON, a stored value that isn't an object and storage that refuses access all throw
    // here and end in the defaults.
    return v.parse(viewPrefs, JSON.parse(localStorage.getItem(key) ?? "{}"));
  } catch {
    return v.parse(viewPrefs, {});
  }
}

export function saveViewPrefs(prefs: TranscriptViewPrefs) {
  try {
    localStorage.setItem(key, JSON.stringify(prefs));
  } catch {
    // they hold until the page is closed
  }
  return prefs;
}
