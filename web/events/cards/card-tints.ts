const tint = (colour: string) => ({
  "--tint": `var(--vimo-card-${colour})`,
  "--ink": `var(--vimo-on-card-${colour})`,
});
const tints = ["green", "sand", "purple", "blue"].map(tint);
const golden = tint("trophy");

/** The colour for a card's `style`. Neighbours differ, and tournaments are golden. */
export const tintOf = (index: number, isTournament = false) => (isTournament ? golden : tints[index % tints.length]);
