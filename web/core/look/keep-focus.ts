/**
 * Brings the focus back that a form or button has lost by being inert or disabled while busy. If its row was replaced,
 * the same button of the new one gets it; if that is gone or stays disabled, the panel or dialog around it.
 */
export function keepFocus() {
  let before: HTMLElement | null = null;
  let holder: Element | null = null;
  /** Where it was in its holder, as the index of a child, of its child, and so on. */
  let way: number[] = [];
  new MutationObserver((changes) => {
    const { activeElement } = document;
    for (const { target } of changes) {
      const place = target as Element;
      if (place.matches("[inert], [aria-busy=true]")) {
        if (!place.contains(activeElement) || !activeElement?.matches("[inert], [inert] *, :disabled")) continue;
        [before, holder, way] = [activeElement as HTMLElement, place, wayTo(activeElement, place)];
      } else if (before && (place === holder || place.contains(before))) {
        const again = before.isConnected ? before : way.reduce<Element | undefined>((at, n) => at?.children[n], place);
        const isSame = again && nameOf(again) === nameOf(before) && !again.matches(":disabled");
        const next = isSame ? again : place.parentElement?.closest("[tabindex]");
        if (activeElement?.contains(place)) (next as HTMLElement | null | undefined)?.focus();
        before = holder = null;
      }
    }
  }).observe(document.body, { subtree: true, attributeFilter: ["inert", "aria-busy"] });
}

const nameOf = (button: Element) => button.ariaLabel ?? button.textContent;

function wayTo(element: Element, from: Element) {
  const way: number[] = [];
  for (let at = element; at !== from && at.parentElement; at = at.parentElement)
    way.unshift([...at.parentElement.children].indexOf(at));
  return way;
}
