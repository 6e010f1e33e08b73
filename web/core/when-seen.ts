import { DestroyRef, Directive, ElementRef, EventEmitter, inject, Output } from "@angular/core";

/** Emits when its element is scrolled into sight. */
@Directive({ selector: "[whenSeen]" })
export class WhenSeen {
  @Output() readonly whenSeen = new EventEmitter<void>();

  constructor() {
    // On a busy page one call has several changes.
    const observer = new IntersectionObserver((moments) => {
      if (moments.some(({ isIntersecting }) => isIntersecting)) this.whenSeen.emit();
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
