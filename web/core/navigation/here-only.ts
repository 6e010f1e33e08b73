/*
 * Shows a short note while links for others only work on this machine, with a button that opens an
 * explanation of how to change that.
 */
import { ChangeDetectionStrategy, Component, inject, Injector } from "@angular/core";
import { tellLettingIn } from "../dialogs/tell-letting-in.ts";
import { opensHereOnly } from "./landing.ts";

/** A note beside a link for others, when it only works on this computer. */
@Component({
  selector: "here-only",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[hidden]": "!isShown" },
  template: `Opens on this computer only. <button type="button" (click)="tell()">Let others in</button>`,
  styles: `
    :host {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    button {
      all: unset;
      color: var(--mat-sys-primary);
      cursor: pointer;
    }
    button:hover {
      text-decoration: underline;
    }
    button:focus-visible {
      outline: 2px solid currentColor;
    }
  `,
})
export class HereOnly {
  readonly #injector = inject(Injector);
  /**
   * Read once when the component is made, so the public address has to be known by then; a later
   * change doesn't hide the note.
   */
  readonly isShown = opensHereOnly();
  /**
   * A press comes outside any injection context, so the injector is handed over.
   */
  readonly tell = () => tellLettingIn(this.#injector);
}
