const tint = (colour: string) => ({
  "--tint": `var(--vimo-card-${colour})`,
  "--ink": `var(--vimo-on-card-${colour})`,
});
const tints = ["green", "sand", "purple", "blue"].map(tint);
const golden = tint("trophy");

/** Colours for the `style` of a card: neighbours differ, and a tournament is golden. */
export const tintOf = (index: number, isTournament = false) => (isTournament ? golden : tints[index % tints.length]);
