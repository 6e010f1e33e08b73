/** Elements that take text. */
export const fields = "input, textarea, select, [contenteditable]:not([contenteditable=false])";
/** Fields for writing, without searches, numbers and switches. */
export const textFields =
  "textarea, input:is(:not([type]), [type=text], [type=email], [type=url], [type=tel]), [contenteditable=true]";
const isIn = ({ target }: Event, places: string) => target instanceof Element && target.closest(places) !== null;

/** Whether a key belongs to a field, or to a text that is being edited. */
export const isInField = (event: Event) => isIn(event, fields);

/** Elements whose keys are their own: fields, dialogs and menus. */
export const takesKeys = `${fields}, [role=dialog], [role=alertdialog], [role=menu]`;
/** Whether the page's shortcuts must leave the key alone. */
export const isTyping = (event: Event) => isIn(event, takesKeys);

/** The small letter of a key. With a keyboard for another script, the one at its place. */
export function letterOf({ key, code }: KeyboardEvent) {
  const isForeign = /^\p{Letter}$/u.test(key) && !/\p{Script=Latin}/u.test(key);
  return (isForeign ? code.replace("Key", "") : key).toLowerCase();
}

/** Whether a key asks for a step back or forward in an editor. Text fields have their own steps. */
export function stepOf(event: KeyboardEvent, isTaken = isTyping(event)) {
  if (isTaken || !(event.ctrlKey || event.metaKey)) return null;
  const key = letterOf(event);
  if (key === "y" || (key === "z" && event.shiftKey)) return "redo";
  return key === "z" ? "undo" : null;
}

/** The direction of each arrow key on the screen. */
export const arrows: Partial<Record<string, readonly [x: number, y: number]>> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};
