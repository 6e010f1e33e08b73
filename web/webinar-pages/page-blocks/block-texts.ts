import { youTubeIdOf } from "../../../protocol/video-link.ts";
import type { BlockOf } from "../../../protocol/webinar/registration-page.ts";

export const tableLimits = { rows: 12, columns: 8 };

const countIn = (most: number, count: number | undefined) => Math.min(most, Math.max(1, Math.floor(count || 3)));

/** A table's cells, as many as its rows and columns say. */
export function tableCells({ rows, cols, cells = [] }: BlockOf<"table">["data"]) {
  const columns = Array.from({ length: countIn(tableLimits.columns, cols) }, (_, column) => column);
  return Array.from({ length: countIn(tableLimits.rows, rows) }, (_, row) =>
    columns.map((column) => cells[row]?.[column] ?? ""),
  );
}

/** The items, one per line. */
export const listItems = ({ itemsText = "" }: BlockOf<"list">["data"]) =>
  itemsText.split(/\r?\n/).flatMap((line) => line.trim() || []);

export interface TimeLeft {
  days: number;
  hours: number;
  minutes: number;
  seconds: number;
}

export function timeLeft(until: number, now: number): TimeLeft {
  const seconds = until > now ? Math.floor((until - now) / 1000) : 0;
  return {
    days: Math.floor(seconds / 86_400),
    hours: Math.floor(seconds / 3600) % 24,
    minutes: Math.floor(seconds / 60) % 60,
    seconds: seconds % 60,
  };
}

/** The address that plays a video of YouTube or Vimeo in a frame, or "" for other addresses. */
export function playerAt(address: string) {
  const id = youTubeIdOf(address);
  return id?.length === 11 ? `https://www.youtube-nocookie.com/embed/${id}?rel=0` : vimeoPlayer(address);
}

function vimeoPlayer(address: string) {
  const { hostname = "", pathname = "", searchParams } = URL.parse(address.trim()) ?? {};
  if (!/^(www\.|player\.)?vimeo\.com$/.test(hostname)) return "";
  // Unlisted videos have a key behind their number.
  const [, id, key = searchParams?.get("h") ?? ""] =
    /^\/(?!event\/)(?:.+?\/)??(\d+)(?:\/(\w+))?\/?$/.exec(pathname) ?? [];
  return id ? `https://player.vimeo.com/video/${id}${key && `?h=${encodeURIComponent(key)}`}` : "";
}
