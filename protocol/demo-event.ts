/** The standing demo meeting: anyone can enter it at any time. */
export const demoEventNumber = "vimodemo";
