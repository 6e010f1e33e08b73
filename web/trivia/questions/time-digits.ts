import { twoDigits } from "../../core/dates/clock-labels.ts";

const most = [23, 59, 59];

/** Hours, minutes and seconds of a text such as "00:01:30". Anything else counts as 0. */
export const partsOf = (time: string) =>
  most.map((limit, index) => {
    const part = Number(time.split(":")[index]);
    return part >= 0 && part <= limit ? Math.floor(part) : 0;
  });

export const timeOf = (parts: readonly number[]) => parts.map(twoDigits).join(":");

/** The time with one part changed by one. Above its highest number a part begins again, and at 0 it stops. */
export const stepped = (time: string, index: number, by: 1 | -1) =>
  timeOf(
    partsOf(time).map((part, at) => {
      if (at !== index) return part;
      return by > 0 ? (part + 1) % ((most[index] ?? 0) + 1) : Math.max(0, part - 1);
    }),
  );

/** Types a digit over the one at the caret. Null if no time can have it; otherwise text and new caret. */
export function typed(time: string, caret: number, digit: string) {
  const full = timeOf(partsOf(time));
  const at = full[caret] === ":" ? caret + 1 : caret;
  const index = Math.floor(at / 3);
  const limit = most[index];
  if (limit === undefined || at >= full.length) return null;
  const isFirst = at % 3 === 0;
  const text = full.slice(0, at) + digit + full.slice(at + 1);
  const part = Number(text.slice(index * 3, index * 3 + 2));
  if (isFirst ? Number(digit) * 10 > limit : part > limit) return null;
  // A 2 typed over the 1 of "19" begins another hour.
  const whole = part > limit ? `${text.slice(0, at + 1)}0${text.slice(at + 2)}` : text;
  return { text: whole, caret: whole[at + 1] === ":" ? at + 2 : at + 1 };
}
