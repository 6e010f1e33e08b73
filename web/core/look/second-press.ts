/**
 * Ignores the second press of a double click if something else has come under the pointer: it would close a dialog that
 * has just opened, or press what lies below one that has closed.
 */
export function holdSecondPress() {
  let pressed: Element | null = null;
  const hold = (click: MouseEvent) => {
    const target = click.target as Element;
    const layer = target.closest(".cdk-overlay-pane, .cdk-overlay-backdrop");
    if (click.detail === 1)
      pressed = layer; // 0 for a key
    else if (click.detail > 1 && (layer !== pressed || target.closest("[aria-expanded]"))) {
      click.stopImmediatePropagation();
      click.preventDefault();
    }
  };
  addEventListener("click", hold, { capture: true });
}
