/** 8 random lower-case characters: the id of a person or a group. */
export const newShortId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36)).join("");
