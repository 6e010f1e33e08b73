/** Text as markup that shows it unchanged. */
export const escapeMarkup = (text: string) =>
  text.replaceAll("&", "&amp;").replace(/[<>"']/g, (sign) => `&#${String(sign.charCodeAt(0))};`);

/** A name in a sentence. It may run in the other direction. */
export const nameMarkup = (name: string) => `<b dir="auto">${escapeMarkup(name)}</b>`;

const references: Partial<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'", nbsp: " " };

/** Markup without tags as the text that it shows. */
export const shownText = (markup: string) =>
  markup.replace(/&(?:#(\d{1,6})|(\w+));/g, (reference, code?: string, name = "") =>
    code ? String.fromCodePoint(Number(code)) : (references[name as string] ?? reference),
  );
