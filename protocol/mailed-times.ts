import { type EventRecord, plannedEndOf } from "./event-record.ts";
import { knownZone } from "./time-zone.ts";

type Times = Pick<EventRecord, "startTime" | "endTime" | "plannedEnd">;

const day = 24 * 60 * 60 * 1000;

/** "Thursday, May 21, 2026", and from 24 hours on the last day, too: a night that ends after midnight is one day. */
export function daysOf(event: Times, timeZone: string, language = "en-US", dateStyle: "full" | "long" = "full") {
  const start = event.startTime ?? 0;
  const end = plannedEndOf(event) ?? start;
  const format = new Intl.DateTimeFormat(language, { dateStyle, timeZone });
  return format.formatRange(start, end - start >= day ? end : start);
}

/** When an event takes place, as mails say it: in its host's zone. */
export function mailedTimes(event: Times & Pick<EventRecord, "clientInfo">) {
  const timeZone = knownZone(event.clientInfo?.timeZone);
  const start = event.startTime ?? 0;
  const end = plannedEndOf(event);
  const clock = (instant: number) =>
    new Intl.DateTimeFormat("en-US", { hour: "2-digit", minute: "2-digit", timeZone }).format(instant);
  const zones = new Set([start, end || start].map((instant) => zoneText(instant, timeZone)));
  return {
    date: daysOf(event, timeZone),
    startTime: clock(start),
    time: end ? `${clock(start)} - ${clock(end)}` : clock(start),
    zone: [...zones].join(" - "), // two if the clocks change meanwhile
  };
}

/** The zone as it is on that day. One without an abbreviation is only its distance from UTC. */
function zoneText(instant: number, timeZone: string) {
  const nameOf = (timeZoneName: "short" | "longOffset") =>
    new Intl.DateTimeFormat("en-US", { timeZone, timeZoneName })
      .formatToParts(instant)
      .find(({ type }) => type === "timeZoneName")?.value ?? "";
  const offset = nameOf("longOffset").replace("GMT", "") || "+00:00";
  const name = nameOf("short");
  return `${/UTC|GMT|[+-]/.test(name) ? "" : `${name} `}(UTC ${offset})`;
}
