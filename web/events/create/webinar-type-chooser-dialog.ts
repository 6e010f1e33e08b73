/*
 * Asks which of two webinar types to make and closes with the answer. Choosing a radio button
 * stores its type, which enables the button that hands it to the opener. The close button gives
 * neither type, so the opener must be ready for a result that is no `WebinarType`.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";

/**
 * The difference is the registration page, not the price: "paid" also covers registration that
 * costs nothing.
 */
export type WebinarType = "free" | "paid";

/** A webinar at once, or one with a registration page. */
@Component({
  selector: "webinar-type-chooser-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton],
  styles: `
    [role="radiogroup"] {
      display: grid;
      gap: 12px;
      padding-top: 8px;
    }
    label {
      display: grid;
      grid-template-columns: auto 1fr auto;
      align-items: center;
      gap: 2px 14px;
      padding: 16px;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: var(--mat-sys-corner-medium);
      cursor: pointer;
    }
    label:has(:checked) {
      border-color: var(--mat-sys-primary);
      background: var(--mat-sys-secondary-container);
    }
    label mat-icon {
      --vimo-icon: 28px;
    }
    b {
      display: block;
      font: var(--mat-sys-title-medium);
    }
    input {
      width: 18px;
      height: 18px;
      accent-color: var(--mat-sys-primary);
    }
    mat-dialog-actions button {
      width: 100%;
    }
  `,
  template: `
    <h2 mat-dialog-title id="webinar-type">What kind of webinar?</h2>
    <mat-dialog-content>
      <div role="radiogroup" aria-labelledby="webinar-type">
        @for (one of types; track one.type) {
          <label>
            <mat-icon>{{ one.icon }}</mat-icon>
            <span
              ><b>{{ one.name }}</b
              >{{ one.description }}</span
            >
            <input type="radio" name="type" [value]="one.type" (change)="selectedType = one.type" />
          </label>
        }
      </div>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button matButton="filled" [disabled]="!selectedType" (click)="onContinue()">Continue →</button>
    </mat-dialog-actions>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class WebinarTypeChooserDialogComponent {
  readonly #dialog = inject<MatDialogRef<unknown, WebinarType>>(MatDialogRef);
  /**
   * Null until the first choice, which keeps the button disabled. A radio button can't be
   * unchecked by pressing it again, so it doesn't return to null.
   */
  selectedType: WebinarType | null = null;
  /**
   * `as const` keeps each `type` one of the two literals. As plain strings they couldn't be
   * assigned to `selectedType` in the template.
   */
  readonly types = [
    { type: "free", name: "Free Webinar", icon: "podcasts", description: "People join with your link." },
    {
      type: "paid",
      name: "Premium Webinar",
      icon: "confirmation_number",
      description: "People register on a page that you design, free or for a price.",
    },
  ] as const;

  /**
   * The disabled button already prevents an empty choice; the check also narrows the type, as
   * `close` doesn't take null.
   */
  onContinue() {
    if (this.selectedType) this.#dialog.close(this.selectedType);
  }
}
