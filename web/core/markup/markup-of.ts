/** Letters that XML refuses, and a whole picture with them: texts copied from slides have some. */
const refused = /[^\t\n\r\x20-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;

/** What is drawn as a picture, as XML. */
// eslint-disable-next-line no-restricted-syntax -- the one place
export const markupOf = (node: Node) => new XMLSerializer().serializeToString(node).replace(refused, "");
