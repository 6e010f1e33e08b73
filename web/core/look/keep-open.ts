/** The second press of a double click doesn't close the dialog or menu that the first one has opened. */
export function keepOpen() {
  const keep = (click: MouseEvent) => {
    const isBeside = click.target instanceof Element && click.target.matches(".cdk-overlay-backdrop");
    if (isBeside && click.detail > 1) click.stopPropagation();
  };
  addEventListener("click", keep, { capture: true });
}
