/** What a key says while a word is being put together, and as it confirms it. */
const composing = 229;

/**
 * Keys that belong to the system's input method (Japanese, Chinese, Korean) reach no feature: the Enter that confirms a
 * word sends nothing. `isComposing` isn't enough: Safari has ended the composition by then.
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
