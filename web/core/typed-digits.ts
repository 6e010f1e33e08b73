const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Text with digits of any script as ours: "１４：３０" and "١٤:٣٠" become "14:30". */
export const inOurDigits = (text: string) =>
  text.normalize("NFKC").replace(/\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0) ?? 0;
    let value = 0;
    while (value < 9 && isDigit(code - value - 1)) value++; // the digits of a script stand side by side
    return String(value);
  });

/** A typed price: "49,90" and "49.90" are the same, and so are "1,200.50" and "1.200,50". Null for anything else. */
export function typedAmount(text: string) {
  const [, whole = "", decimals = ""] =
    /^([\d.,]*?)(?:[.,](\d{1,2}))?$/.exec(inOurDigits(text).replace(/\s/g, "")) ?? [];
  const units = whole.replace(/[.,]/g, "");
  return units || decimals ? Number(`${units || "0"}.${decimals || "0"}`) : null;
}
