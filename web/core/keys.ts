/** What takes text. */
export const fields = "input, textarea, select, [contenteditable]:not([contenteditable=false])";
/** In which people write: searches, numbers and switches are no text. */
export const textFields =
  "textarea, input:is(:not([type]), [type=text], [type=email], [type=url], [type=tel]), [contenteditable=true]";
const isIn = ({ target }: Event, places: string) => target instanceof Element && target.closest(places) !== null;

/** The key belongs to a field, or a text that is edited. */
export const isInField = (event: Event) => isIn(event, fields);

/** Where keys belong to a field, a dialog or a menu. */
export const takesKeys = `${fields}, [role=dialog], [role=alertdialog], [role=menu]`;
/** Shortcuts of the page leave the key alone. */
export const isTyping = (event: Event) => isIn(event, takesKeys);

/** The letter of a key, in small; by its place where the keyboard writes another script than ours. */
export function letterOf({ key, code }: KeyboardEvent) {
  const isForeign = /^\p{Letter}$/u.test(key) && !/\p{Script=Latin}/u.test(key);
  return (isForeign ? code.replace("Key", "") : key).toLowerCase();
}

/** Whether the keys ask for a step back or forward in an editor. Texts have their own steps. */
export function stepOf(event: KeyboardEvent, isTaken = isTyping(event)) {
  if (isTaken || !(event.ctrlKey || event.metaKey)) return null;
  const key = letterOf(event);
  if (key === "y" || (key === "z" && event.shiftKey)) return "redo";
  return key === "z" ? "undo" : null;
}

/** Which way an arrow key goes, on the screen. */
export const arrows: Partial<Record<string, readonly [x: number, y: number]>> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};
