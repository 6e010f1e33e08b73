/** Puts the caret into the selected text's field when somebody just starts to type. */
export function typeIntoText({ key, ctrlKey, metaKey, altKey }: KeyboardEvent, panel: HTMLElement) {
  if (key.length !== 1 || key === " " || ctrlKey || metaKey || altKey) return;
  const text = panel.querySelector("textarea");
  text?.focus();
  text?.setSelectionRange(text.value.length, text.value.length);
}
