/*
 * Takes one text and decides by its form whether it is an access code or an email address, then
 * emits it through the matching output. It looks nothing up itself: the parent acts on the event
 * and reports progress through `isBusy`, which disables the button.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";

/** Lets those who have a place come in by their code, or by their address alone. */
@Component({
  selector: "way-in",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatFormFieldModule, MatInput],
  styles: `
    form {
      display: grid;
      gap: 12px;
      width: 100%;
      padding-top: 16px;
      text-align: start;
    }
  `,
  template: `
    <form (ngSubmit)="enter()">
      <ng-content />
      <mat-form-field>
        <mat-label>Access code or email address</mat-label>
        <input matInput name="known" autocomplete="email" autocapitalize="none" [(ngModel)]="known" />
        <mat-hint>We’ll email your code again, or take you back to your payment</mat-hint>
      </mat-form-field>
      <button matButton="tonal" [disabled]="isBusy || !known.trim()" [attr.aria-busy]="isBusy">Continue</button>
    </form>
  `,
})
export class WayIn {
  known = "";
  @Input() isBusy = false;
  @Output() readonly coded = new EventEmitter<string>();
  @Output() readonly addressed = new EventEmitter<string>();

  enter() {
    const known = this.known.trim();
    (known.includes("@") ? this.addressed : this.coded).emit(known);
  }
}
