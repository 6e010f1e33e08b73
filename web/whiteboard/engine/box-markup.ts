import { reduced } from "../../core/markup/clean-markup.ts";

const allowed = {
  tags: "b strong i em u s strike font span div p br",
  attributes: "align color face size style",
  style: /^(font-(family|size|style|weight)|text-(align|decoration)(-.*)?|color|background-color)$/,
};

/** Reduces markup to what the formatting of a text box or note makes, as it may come from anybody. */
export const cleanBoxMarkup = (markup: string) => reduced(markup, allowed).innerHTML;
