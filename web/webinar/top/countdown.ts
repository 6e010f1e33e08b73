import type { EventRecord } from "../../../protocol/event-record.ts";

export type TimerState = "normal" | "warning" | "critical" | "ended";
export interface Countdown {
  timerDisplay: string;
  timerState: TimerState;
}

/** What is left of an event by the room's clock, or null if it has no planned end. */
export function countdownTo(endTime: EventRecord["endTime"], now: number): Countdown | null {
  const end = Number(endTime);
  if (!end) return null;
  const remaining = Math.max(0, Math.floor((end - now) / 1000));
  const [hours, minutes, seconds] = [remaining / 3600, (remaining % 3600) / 60, remaining % 60].map(Math.floor) as [
    number,
    number,
    number,
  ];
  const parts = hours ? [hours, minutes, seconds] : [minutes, seconds];
  return {
    timerDisplay: parts.map((part) => String(part).padStart(2, "0")).join(":"),
    timerState: !remaining ? "ended" : remaining <= 300 ? "critical" : remaining <= 900 ? "warning" : "normal",
  };
}
