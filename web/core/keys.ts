/** What a pressed key belongs to: a field, a text that is edited, or a dialog or menu. Shortcuts of the page leave it alone. */
const typedInto =
  "input, textarea, select, [contenteditable]:not([contenteditable=false]), [role=dialog], [role=alertdialog], [role=menu]";

export const isTyping = ({ target }: Event) => target instanceof Element && target.closest(typedInto) !== null;

/** Whether the keys ask for a step back or forward in an editor. Texts have their own steps. */
export function stepOf(event: KeyboardEvent) {
  if (isTyping(event) || !(event.ctrlKey || event.metaKey)) return null;
  const key = event.key.toLowerCase();
  if (key === "y" || (key === "z" && event.shiftKey)) return "redo";
  return key === "z" ? "undo" : null;
}
