/** What is inert for a while, such as a form that is being saved, can't keep the focus: it gets it back. */
export function keepFocus() {
  let before: Element | null = null;
  new MutationObserver((changes) => {
    const { activeElement } = document;
    for (const { target } of changes) {
      const place = target as HTMLElement;
      if (place.inert && place.contains(activeElement)) before = activeElement;
      else if (!place.inert && place.contains(before)) {
        if (activeElement?.contains(place)) (before as HTMLElement).focus();
        before = null;
      }
    }
  }).observe(document.body, { subtree: true, attributeFilter: ["inert"] });
}
