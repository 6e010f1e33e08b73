/** Characters that XML refuses, and the whole picture with them. Texts copied from slides have some. */
const refused = /[^\t\n\r\x20-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;

/** A picture as XML. */
// eslint-disable-next-line no-restricted-syntax -- the one place
export const markupOf = (node: Node) => new XMLSerializer().serializeToString(node).replace(refused, "");
