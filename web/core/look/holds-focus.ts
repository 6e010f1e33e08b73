import { DestroyRef, Directive, ElementRef, inject, Input } from "@angular/core";

/**
 * On a panel with a `tabindex` whose buttons change what is in it: focuses the panel when the focused button is gone. In
 * a list of people to answer, `holdsFocus` selects the buttons of which the next one gets the focus in its place.
 */
@Directive({ selector: "[holdsFocus]" })
export class HoldsFocus {
  @Input() holdsFocus = "";

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const alike = () => (this.holdsFocus ? [...nativeElement.querySelectorAll<HTMLElement>(this.holdsFocus)] : []);
    let last: EventTarget | null = null;
    let place = -1;
    nativeElement.addEventListener("focusin", ({ target }) => {
      last = target;
      place = alike().indexOf(target as HTMLElement);
    });
    const observer = new MutationObserver(() => {
      if ((last as Element | null)?.isConnected !== false) return;
      last = null;
      if (document.activeElement !== document.body) return;
      const next = place < 0 ? undefined : (alike()[place] ?? alike().at(-1));
      if (next) next.focus();
      else nativeElement.focus({ preventScroll: true });
    });
    observer.observe(nativeElement, { childList: true, subtree: true });
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
    });
  }
}
