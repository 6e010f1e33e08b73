const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** What people's own keyboards write for ids, codes, times and days: "１４：３０" and "١٤:٣٠" are "14:30". */
export const inOurDigits = (text: string) =>
  text.normalize("NFKC").replace(/\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0) ?? 0;
    let value = 0;
    while (value < 9 && isDigit(code - value - 1)) value++; // each script has its ten side by side
    return String(value);
  });

/** "49,90" and "49.90" are one price, and so are "1,200.50" and "1.200,50". Null for what is none. */
export function typedAmount(text: string) {
  const [, whole = "", decimals = ""] =
    /^([\d.,]*?)(?:[.,](\d{1,2}))?$/.exec(inOurDigits(text).replace(/\s/g, "")) ?? [];
  const units = whole.replace(/[.,]/g, "");
  return units || decimals ? Number(`${units || "0"}.${decimals || "0"}`) : null;
}
