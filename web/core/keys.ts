/** What a pressed key belongs to: a field, a text that is edited, or a dialog or menu. Shortcuts of the page leave it alone. */
const typedInto =
  "input, textarea, select, [contenteditable]:not([contenteditable=false]), [role=dialog], [role=alertdialog], [role=menu]";

export const isTyping = ({ target }: Event) => target instanceof Element && target.closest(typedInto) !== null;
