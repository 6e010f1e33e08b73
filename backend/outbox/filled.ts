import { escapeMarkup } from "../../protocol/markup.ts";

/** What one recipient is told, by the names in a letter's braces: "Ada" for "{first_name}". */
export type Values = Readonly<Record<string, string>>;

/** Fills a recipient's values into a letter. Other words in braces stay. */
export const filled = (text: string, values: Values, form: "plain" | "markup" = "plain") =>
  text.replace(/\{(\w{1,50})\}/g, (braces, name: string) => {
    const value = Object.hasOwn(values, name) ? values[name] : undefined;
    return value === undefined ? braces : form === "markup" ? escapeMarkup(value) : value;
  });
