/** Text as markup that shows it as it stands. */
export const escapeMarkup = (text: string) =>
  text.replaceAll("&", "&amp;").replace(/[<>"']/g, (sign) => `&#${String(sign.charCodeAt(0))};`);
