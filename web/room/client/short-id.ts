/** A new id for a person or group: 8 random characters. */
export const newShortId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36)).join("");
