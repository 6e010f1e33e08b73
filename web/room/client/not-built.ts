/** Stands in for an operation until its topic is finished. */
export const notBuilt = (): never => {
  throw new Error("Not built yet");
};
