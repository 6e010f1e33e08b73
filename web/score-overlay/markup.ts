import DOMPurify from "dompurify";

/** Formatting that texts of the scoring service may have. Nothing in them runs or loads. */
const allowed = { ALLOWED_TAGS: ["b", "br", "em", "i", "small", "span", "strong", "sub", "sup"], ALLOWED_ATTR: [] };

/** A value of the service, as markup. */
export const text = (value: unknown) =>
  ["string", "number", "boolean"].includes(typeof value) ? DOMPurify.sanitize(String(value), allowed) : "";

/** The rows of a list from the service; none if it isn't one. */
export const rowsOf = (list: unknown) =>
  (Array.isArray(list) ? list : []).map(
    (row) => (typeof row === "object" && row ? row : {}) as Record<string, unknown>,
  );
