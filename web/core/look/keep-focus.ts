/** A form that is inert while it is saved, or a button that is disabled while it works, can't keep the focus: it gets it back. */
export function keepFocus() {
  let before: Element | null = null;
  new MutationObserver((changes) => {
    const { activeElement } = document;
    for (const { target } of changes) {
      const place = target as HTMLElement;
      const isHeld = place.matches("[inert], [aria-busy=true]:disabled");
      if (isHeld && place.contains(activeElement)) before = activeElement;
      else if (!isHeld && place.contains(before)) {
        if (activeElement?.contains(place)) (before as HTMLElement).focus();
        before = null;
      }
    }
  }).observe(document.body, { subtree: true, attributeFilter: ["inert", "disabled"] });
}
