import { twoDigits } from "../../core/dates/clock-labels.ts";
import { inOurDigits } from "../../core/typed-digits.ts";

const typedTime = /^(\d{1,2})(?:[:.]([0-5]\d))?(?:\s*([ap])\.?m\.?)?$/i;

/** "HH:mm" for a typed text or a picked time. Text that isn't a time comes back trimmed. */
export function getTimeString(value: string | Date | null) {
  if (!value) return "";
  if (typeof value !== "string") return `${twoDigits(value.getHours())}:${twoDigits(value.getMinutes())}`;
  return normalizeTimeInput(value) ?? value.trim();
}

/** "HH:mm" for a typed text, or null if it isn't a time. */
export function normalizeTimeInput(text: string) {
  const [, hours, minutes, half] = typedTime.exec(inOurDigits(text).trim()) ?? [];
  const hour = Number(hours);
  if (hours === undefined || hour > 23) return null;
  if (!half) return minutes === undefined ? null : `${twoDigits(hour)}:${minutes}`;
  if (hour < 1 || hour > 12) return null;
  return `${twoDigits((hour % 12) + (half.toLowerCase() === "p" ? 12 : 0))}:${minutes ?? "00"}`;
}

/** A date with this time, on a day without a change of the clocks. */
export const dateAt = (time: string) => new Date(`2000-01-01T${time}`);
