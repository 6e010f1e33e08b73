import DOMPurify from "dompurify";

/** Texts of the scoring service may be formatted. Nothing of it runs or loads. */
const allowed = { ALLOWED_TAGS: ["b", "br", "em", "i", "small", "span", "strong", "sub", "sup"], ALLOWED_ATTR: [] };

/** A value of the service, as markup. */
export const text = (value: unknown) =>
  ["string", "number", "boolean"].includes(typeof value) ? DOMPurify.sanitize(String(value), allowed) : "";

/** Rows of a list that the service sent; what isn't one has none. */
export const rowsOf = (list: unknown) =>
  (Array.isArray(list) ? list : []).map(
    (row) => (typeof row === "object" && row ? row : {}) as Record<string, unknown>,
  );
