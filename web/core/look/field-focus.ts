import { afterNextRender, DestroyRef, Directive, ElementRef, inject, Injector } from "@angular/core";
import { isDesktopView } from "../device.ts";

/** A page that is opened to be filled in starts with the focus in its first empty field. On phones that would bring up the keyboard. */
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

/** For the component that is being made: a function that gives one of its fields the focus, as soon as that is drawn. */
export function fieldFocus() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  const destroyRef = inject(DestroyRef);
  return (selector: string) => {
    if (destroyRef.destroyed) return; // left meanwhile
    afterNextRender({ read: () => nativeElement.querySelector<HTMLElement>(selector)?.focus() }, { injector });
  };
}
