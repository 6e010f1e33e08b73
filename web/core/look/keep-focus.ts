/**
 * A form that is inert while it is saved, and buttons that are disabled while they, or what they stand in, are busy can't
 * keep the focus: it comes back, and if its row was replaced, to what stands there now.
 */
export function keepFocus() {
  let before: Element | null = null;
  let holder: Element | null = null;
  /** Which child of which child of the holder. */
  let way: number[] = [];
  new MutationObserver((changes) => {
    const { activeElement } = document;
    for (const { target } of changes) {
      const place = target as Element;
      if (place.matches("[inert], [aria-busy=true]")) {
        if (!place.contains(activeElement) || !activeElement?.matches("[inert], [inert] *, :disabled")) continue;
        [before, holder, way] = [activeElement, place, wayTo(activeElement, place)];
      } else if (place === holder || place.contains(before)) {
        const there = before?.isConnected ? before : way.reduce<Element | undefined>((at, n) => at?.children[n], place);
        if (activeElement?.contains(place)) (there as HTMLElement | undefined)?.focus();
        before = holder = null;
      }
    }
  }).observe(document.body, { subtree: true, attributeFilter: ["inert", "aria-busy"] });
}

function wayTo(element: Element, from: Element) {
  const way: number[] = [];
  for (let at = element; at !== from && at.parentElement; at = at.parentElement)
    way.unshift([...at.parentElement.children].indexOf(at));
  return way;
}
