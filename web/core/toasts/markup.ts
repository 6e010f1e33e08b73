export { escapeMarkup } from "../../../protocol/markup.ts";

const simpleTag = /^<(\/?)(b|strong|i|em|u|small|mark|span|div|p|br)\b(?:\s[^<>]*)?\/?>/i;

/**
 * Markup that can only emphasise and break lines. Simple tags lose their attributes; anything else shows as text, so
 * that a name like "<img src=x>" reads as it was typed.
 */
export const simpleMarkup = (markup: string) =>
  markup
    .split(/(?=<)/)
    .map((piece) => {
      const [tag, slash, name] = simpleTag.exec(piece) ?? [];
      return tag ? `<${slash ?? ""}${name ?? ""}>${piece.slice(tag.length)}` : piece.replace("<", "&lt;");
    })
    .join("");

/** Simple markup as plain text. */
export const textOfMarkup = (markup: string) =>
  new DOMParser().parseFromString(simpleMarkup(markup), "text/html").body.textContent;
