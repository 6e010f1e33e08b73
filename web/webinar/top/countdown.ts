import type { EventRecord } from "../../../protocol/event-record.ts";
import { timerLabel } from "../../core/dates/clock-labels.ts";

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
  return {
    timerDisplay: timerLabel(remaining * 1000),
    timerState: !remaining ? "ended" : remaining <= 300 ? "critical" : remaining <= 900 ? "warning" : "normal",
  };
}
