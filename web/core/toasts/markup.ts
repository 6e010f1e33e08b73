export { escapeMarkup } from "../../../protocol/markup.ts";

const simpleTag = /^<(\/?)(b|strong|i|em|u|small|span|div|p|br)\b(?:\s[^<>]*)?\/?>/i;

/**
 * Markup that can do nothing but emphasise and break lines: simple tags lose their attributes, every other one is shown
 * as the text that it is. So a name like "<img src=x>" reads as it was typed.
 */
export const simpleMarkup = (markup: string) =>
  markup
    .split(/(?=<)/)
    .map((piece) => {
      const [tag, slash, name] = simpleTag.exec(piece) ?? [];
      return tag ? `<${slash ?? ""}${name ?? ""}>${piece.slice(tag.length)}` : piece.replace("<", "&lt;");
    })
    .join("");

/** What simple markup says, for where there is only text. */
export const textOfMarkup = (markup: string) =>
  new DOMParser().parseFromString(simpleMarkup(markup), "text/html").body.textContent;
