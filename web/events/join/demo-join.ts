/*
 * Takes a name, stores it for the browser session and navigates to the room of the demo event.
 * Submitting runs joinDemo, which tidies the name first and stops with a message when nothing is
 * left of it. That message is also what marks the field as wrong.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatError, MatFormField, MatLabel } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { Router } from "@angular/router";
import { demoEventNumber } from "../../../protocol/demo-event.ts";

/** Asks for a name, and leads into the standing demo meeting. */
@Component({
  selector: "demo-join",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatError, MatFormField, MatInput, MatLabel],
  template: `
    <form (ngSubmit)="joinDemo()">
      <mat-form-field>
        <mat-label>Your name</mat-label>
        <input
          matInput
          name="name"
          autocomplete="given-name"
          maxlength="20"
          placeholder="Letters only"
          [(ngModel)]="name"
          [errorStateMatcher]="errors"
          (keypress)="omit_special_char($event)"
        />
        <mat-error>{{ errorMsg }}</mat-error>
      </mat-form-field>
      <button matButton="filled" class="vimo-large" [disabled]="waitsForName && !name.trim()">
        Join Demo Meeting Now
      </button>
    </form>
  `,
  styles: "form { display: grid; gap: var(--vimo-space-4); }",
})
export class DemoJoin {
  readonly #router = inject(Router);
  @Input() name = "";
  /** Whether the button is disabled without a name. Otherwise an empty one is marked. */
  @Input() waitsForName = false;
  @Output() readonly joined = new EventEmitter<void>();

  errorMsg = "";
  /**
   * Replaces Material's own rule, so the field turns red by errorMsg alone and not because it was
   * touched.
   */
  readonly errors = { isErrorState: () => !!this.errorMsg };

  /** Only lets letters pass, and keys with a name such as Enter. */
  omit_special_char(event: KeyboardEvent) {
    // Named keys such as "Enter" consist of letters and pass, while "5", "-" and a space are
    // stopped.
    if (!/^[A-Za-z]+$/.test(event.key)) event.preventDefault();
  }

  async joinDemo() {
    // Pasted text doesn't come through the key filter and may hold spaces: " Ann   Lee " becomes
    // "Ann Lee".
    this.name = this.name.replace(/ {2,}/g, " ").trim();
    this.errorMsg = this.name ? "" : "Please enter your name";
    if (!this.name) return;
    // Stored before navigating, so the name is there when the room opens.
    sessionStorage.setItem("peerName", this.name);
    await this.#router.navigate(["/room", demoEventNumber]);
    // Waits for the navigation to settle, so a surrounding dialog stays open until then.
    this.joined.emit();
  }
}
