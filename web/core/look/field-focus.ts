import { afterNextRender, DestroyRef, Directive, ElementRef, inject, Injector } from "@angular/core";
import { isDesktopView } from "../device.ts";

/** Focuses the first empty field of a page with a form. Not on phones, where the keyboard would open. */
@Directive({ selector: "[focusFirstField]" })
export class FocusFirstField {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender({
      read: () => {
        if (!isDesktopView) return;
        const fields = [...nativeElement.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>("input, textarea")];
        (fields.find(({ value }) => !value) ?? fields[0])?.focus();
      },
    });
  }
}

/** For a component's constructor: returns a function that focuses one of its fields as soon as that is drawn. */
export function fieldFocus() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  const destroyRef = inject(DestroyRef);
  return (selector: string) => {
    if (destroyRef.destroyed) return; // left meanwhile
    afterNextRender({ read: () => nativeElement.querySelector<HTMLElement>(selector)?.focus() }, { injector });
  };
}
