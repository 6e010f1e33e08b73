// What the name of a recording's file says. The app writes it, library and back end read it.

const months = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const two = (value: number) => String(value).padStart(2, "0");

/** The computer's local time, as "13 Oct 2026, 01.15 PM". */
export function startStamp(time: number) {
  const date = new Date(time);
  const hour = date.getHours() % 12 || 12;
  const half = date.getHours() < 12 ? "AM" : "PM";
  const day = `${two(date.getDate())} ${months[date.getMonth()] ?? ""} ${String(date.getFullYear())}`;
  return `${day}, ${two(hour)}.${two(date.getMinutes())} ${half}`;
}

/** How long a recording is, in names and on screens: "1h 02m", "1m 05s" or "9s". */
export function formatDurationLabel(milliseconds: number) {
  const total = Math.max(0, Math.round(milliseconds / 1000));
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  if (hours) return `${String(hours)}h ${two(minutes)}m`;
  return minutes ? `${String(minutes)}m ${two(seconds)}s` : `${String(seconds)}s`;
}

const shape =
  /^(.+) - (\d\d) ([A-Z][a-z]{2}) (\d{4}), (\d\d)\.(\d\d) (AM|PM)(?: \((?:(\d+)h )?(?:(\d+)m)?(?: ?(\d+)s)?\))?(?: \(\d+\))?\.\w+$/;

/** What a file's name tells; null for a name of another form. */
export function readFileName(fileName: string) {
  const [, title, day, month, year, hour, minute, half, hours, minutes, seconds] = shape.exec(fileName) ?? [];
  const monthIndex = months.indexOf(month ?? "");
  if (!title || monthIndex < 0) return null;
  const hour24 = (Number(hour) % 12) + (half === "PM" ? 12 : 0);
  const startedAt = new Date(Number(year), monthIndex, Number(day), hour24, Number(minute)).getTime();
  const durationMs = (Number(hours ?? 0) * 3600 + Number(minutes ?? 0) * 60 + Number(seconds ?? 0)) * 1000;
  return { title, startedAt, durationMs };
}
