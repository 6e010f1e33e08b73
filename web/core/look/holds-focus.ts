import { DestroyRef, Directive, ElementRef, inject } from "@angular/core";

/**
 * On a panel with a `tabindex` whose buttons change what is in it: focuses the panel when the focused button is gone.
 */
@Directive({ selector: "[holdsFocus]" })
export class HoldsFocus {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    let last: EventTarget | null = null;
    nativeElement.addEventListener("focusin", ({ target }) => (last = target));
    const observer = new MutationObserver(() => {
      if ((last as Element | null)?.isConnected !== false) return;
      last = null;
      if (document.activeElement === document.body) nativeElement.focus({ preventScroll: true });
    });
    observer.observe(nativeElement, { childList: true, subtree: true });
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
    });
  }
}
