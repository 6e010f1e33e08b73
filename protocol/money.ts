/**
 * Amounts are whole numbers of ten-thousandths, as rates have four decimals and sums of fractions would miss equal
 * amounts. They are rounded once, when they are written.
 */
const unit = 10_000;

/** An amount of a record, which may be a number or a text, or null if it isn't one. */
export function amountOf(value: unknown) {
  const isWritten = typeof value === "string" && value.trim() !== "";
  const number = isWritten ? Number(value) : value;
  if (typeof number !== "number" || !Number.isFinite(number)) return null;
  return Math.round(Number((number * unit).toPrecision(15)));
}

/** An amount rounded to the last decimal that the currency has. */
export function roundedAmount(amount: number, currency = "USD") {
  const step = unit / 10 ** writingOf(currency).decimals;
  return Math.round(amount / step) * step;
}

/** Currencies that the payment provider counts in whole units or in thousandths. All others it counts in hundredths. */
const inWhole = "BIF CLP DJF GNF JPY KMF KRW MGA PYG RWF VND VUV XAF XOF XPF";
const inThousandths = "BHD JOD KWD OMR TND";

function smallestUnit(currency: string) {
  const code = currency.toUpperCase();
  return inWhole.includes(code) ? unit : inThousandths.includes(code) ? unit / 1000 : unit / 100;
}

/** An amount in the currency's smallest unit, as the payment provider counts. It takes thousandths only in tens. */
export const smallestUnits = (amount: number, currency = "USD") => {
  const step = Math.max(unit / 100, smallestUnit(currency));
  return (Math.round(roundedAmount(amount, currency) / step) * step) / smallestUnit(currency);
};
export const ofSmallestUnits = (units: number, currency = "USD") => units * smallestUnit(currency);

/** An amount as records carry it. */
export const plainAmount = (amount: number) => amount / unit;

/** "$1234.50": the sign of the currency, then as many decimals as it has. Null counts as 0. */
export function formatCurrency(amount: number | null, currency = "USD") {
  const { sign, decimals } = writingOf(currency);
  return sign + (roundedAmount(amount ?? 0, currency) / unit).toFixed(decimals);
}

const writings = new Map<string, { sign: string; decimals: number }>();

function writingOf(currency: string) {
  const code = currency.toUpperCase();
  let writing = writings.get(code);
  if (!writing) writings.set(code, (writing = readWriting(code)));
  return writing;
}

function readWriting(currency: string) {
  if (!/^[A-Z]{3}$/.test(currency)) return { sign: "", decimals: 2 };
  const format = new Intl.NumberFormat("en", { style: "currency", currency, currencyDisplay: "narrowSymbol" });
  const sign = format.formatToParts(0).find(({ type }) => type === "currency")?.value ?? "";
  // Without a sign, the currency's code is enough, which stands beside the amount anyway.
  return { sign: sign === currency ? "" : sign, decimals: format.resolvedOptions().maximumFractionDigits ?? 2 };
}
