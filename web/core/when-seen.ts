import { DestroyRef, Directive, ElementRef, EventEmitter, inject, Output } from "@angular/core";

/** Tells when one scrolls to its element. */
@Directive({ selector: "[whenSeen]" })
export class WhenSeen {
  @Output() readonly whenSeen = new EventEmitter<void>();

  constructor() {
    // A busy page hears of several moments at once.
    const observer = new IntersectionObserver((moments) => {
      if (moments.some(({ isIntersecting }) => isIntersecting)) this.whenSeen.emit();
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
