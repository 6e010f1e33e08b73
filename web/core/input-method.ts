/** The code of keys that are a part of putting a word together, or confirm it. */
const composing = 229;

/**
 * Keeps keys of an input method (Japanese, Chinese, Korean) from all features, so that the Enter that confirms a word
 * sends nothing. `isComposing` isn't enough, as Safari has ended the composition by then.
 */
export function leaveKeysToInputMethod() {
  const taken = new Set<string>();
  const keepOff = (event: KeyboardEvent) => {
    const isTaken = event.type === "keydown" ? event.keyCode === composing : taken.has(event.code);
    taken.delete(event.code);
    if (!isTaken) return;
    if (event.type === "keydown") taken.add(event.code);
    event.stopImmediatePropagation();
  };
  addEventListener("keydown", keepOff, { capture: true });
  addEventListener("keyup", keepOff, { capture: true });
}
