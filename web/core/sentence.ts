/** A text with a full stop, so that another sentence can follow. */
export const asSentence = (text: string) => (/[.!?]$/.test(text) ? text : `${text}.`);

/** What a box holds after a refusal: the text that was sent from it, before what its writer has begun since. */
export const putBack = (refused: string, begun: string, between = "\n") =>
  [refused, begun].filter(Boolean).join(between);
