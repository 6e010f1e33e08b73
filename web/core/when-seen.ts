import { DestroyRef, Directive, ElementRef, EventEmitter, inject, Output } from "@angular/core";

/** Tells when one scrolls to its element. */
@Directive({ selector: "[whenSeen]" })
export class WhenSeen {
  @Output() readonly whenSeen = new EventEmitter<void>();

  constructor() {
    const observer = new IntersectionObserver(([end]) => {
      if (end?.isIntersecting) this.whenSeen.emit();
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
