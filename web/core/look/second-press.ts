/**
 * The second press of a double click is meant for what the first one was on. So it neither closes the dialog, menu or panel
 * that has opened by then, nor answers it, nor presses what lies below one that has closed.
 */
export function holdSecondPress() {
  let pressed: Element | null = null;
  const hold = (click: MouseEvent) => {
    const target = click.target as Element;
    const layer = target.closest(".cdk-overlay-pane, .cdk-overlay-backdrop");
    if (click.detail === 1)
      pressed = layer; // 0: by a key
    else if (click.detail > 1 && (layer !== pressed || target.closest("[aria-expanded]"))) {
      click.stopImmediatePropagation();
      click.preventDefault();
    }
  };
  addEventListener("click", hold, { capture: true });
}
