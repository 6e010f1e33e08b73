/** Messages are typed with line ends, and stored with `<br/>`. */
export const asMarkup = (message: string | null) =>
  message && message.replace(/ {2,}/g, " ").trim().replace(/\r?\n/g, "<br/>");

export const asLines = (markup: string | null | undefined) => markup?.replaceAll("<br/>", "\n") ?? "";
