/** A text as it stands in the markup of a mail. */
export const escapedMarkup = (text: string) =>
  text.replace(/[&<>"']/g, (character) => `&#${String(character.charCodeAt(0))};`);
