const most = [23, 59, 59];

const twoDigits = (number: number) => String(number).padStart(2, "0");

/** Hours, minutes and seconds of a text such as "00:01:30"; what is no such number is 0. */
export const partsOf = (time: string) =>
  most.map((limit, index) => {
    const part = Number(time.split(":")[index]);
    return part >= 0 && part <= limit ? Math.floor(part) : 0;
  });

export const timeOf = (parts: readonly number[]) => parts.map(twoDigits).join(":");

/** One more or one less in one place: more begins anew after the highest number, less stops at 0. */
export const stepped = (time: string, index: number, by: 1 | -1) =>
  timeOf(
    partsOf(time).map((part, at) => {
      if (at !== index) return part;
      return by > 0 ? (part + 1) % ((most[index] ?? 0) + 1) : Math.max(0, part - 1);
    }),
  );

/** A digit typed over the one at the caret. Null when no time has it there; else the text, and where the caret goes on. */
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
  // 2 over the 1 of "19" is an hour that isn't finished yet.
  const whole = part > limit ? `${text.slice(0, at + 1)}0${text.slice(at + 2)}` : text;
  return { text: whole, caret: whole[at + 1] === ":" ? at + 2 : at + 1 };
}
