import { Pipe, type PipeTransform } from "@angular/core";

const units = [
  ["year", 31_536_000],
  ["month", 2_592_000],
  ["week", 604_800],
  ["day", 86_400],
  ["hour", 3600],
  ["minute", 60],
  ["second", 1],
] as const;

export function timeAgo(time: number, now = Date.now()) {
  const elapsed = Math.floor((now - time) / 1000);
  if (elapsed < 29) return "Just now";
  for (const [unit, seconds] of units) {
    const count = Math.floor(elapsed / seconds);
    if (count > 0) return `${String(count)} ${unit}${count === 1 ? "" : "s"} ago`;
  }
  return "";
}

/** Not pure, so that it grows older with each redraw. */
@Pipe({ name: "timeAgoPipe", pure: false })
export class TimeAgoPipe implements PipeTransform {
  /** `now`: by the clock that gave the time, which is the room's for its messages. */
  transform = (time: number, now?: number) => timeAgo(time, now);
}
