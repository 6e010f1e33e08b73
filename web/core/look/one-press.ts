import { Directive, ElementRef, inject } from "@angular/core";

/** Around answers that make way for the next ones: the second press of a double click doesn't answer those. */
@Directive({ selector: "[onePress]" })
export class OnePress {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const stop = (click: MouseEvent) => {
      if (click.detail > 1) click.stopPropagation();
    };
    nativeElement.addEventListener("click", stop, { capture: true });
  }
}
