import type { UserPreference } from "../../../protocol/user-record.ts";
import { formatClockLabel } from "../../core/dates/clock-labels.ts";
import { formatPreferredTime } from "../../core/dates/format.ts";
import { reasonOf, refusalOf, unreachable } from "../../core/rest/remote.ts";

/** Why no code was sent, or why it wasn't taken, with the time to wait by the user's own clock. */
export function parseOtpError(failure: unknown, preference: Pick<UserPreference, "timeFormat">) {
  const { code, waitSeconds, blockedUntil } = refusalOf(failure);
  if (code === "OTP_COOLDOWN") return `Please wait ${spoken(Number(waitSeconds) || 60)} before the next code.`;
  if (code === "OTP_BLOCKED")
    return blockedUntil
      ? `Too many wrong attempts. Try again at ${formatPreferredTime(Number(blockedUntil), preference)}.`
      : "Too many wrong attempts. Please try again later.";
  return reasonOf(failure, unreachable);
}

/** "45s", "2:05" */
const spoken = (seconds: number) => (seconds <= 60 ? `${String(seconds)}s` : formatClockLabel(seconds * 1000));
