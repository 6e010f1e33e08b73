/** What an entry says about the event: a typed, pasted or clicked link or number. */
export interface EventEntry {
  eventId?: string;
  eventPass?: string;
  accessCode?: string;
  /** The host of a complete link, to recognise links of other sites. */
  host?: string;
}

const linkMarkers = ["http", "localhost", ".com", "/", "www."];

/** Whether an entry is a link, and not a bare event number. */
export const isLink = (entry: string) => linkMarkers.some((marker) => entry.includes(marker));

/** Reads an invitation link, or an event number with or without a query. What it doesn't say is absent. */
export function readEntry(text: string): EventEntry {
  const entry = text.trim();
  const url = isLink(entry) ? URL.parse(entry.startsWith("http") ? entry : `https://${entry}`) : null;
  if (url) {
    const eventId = decodeSegment(url.pathname.split("/").findLast((segment) => segment.trim()));
    const code = url.searchParams.get("accessCode") ?? url.searchParams.get("ac");
    return { host: url.host, ...(eventId && { eventId }), ...query(url.searchParams, code) };
  }
  const [number = "", after = ""] = entry.split("?");
  const parameters = new URLSearchParams(after);
  return {
    eventId: number.replaceAll("/", "").trim(),
    ...query(parameters, parameters.get("ac") ?? parameters.get("accessCode")),
  };
}

function query(parameters: URLSearchParams, accessCode: string | null) {
  const eventPass = parameters.get("pwd");
  return { ...(eventPass && { eventPass }), ...(accessCode && { accessCode }) };
}

function decodeSegment(segment: string | undefined) {
  try {
    return segment && decodeURIComponent(segment);
  } catch {
    return segment; // a stray "%"
  }
}
