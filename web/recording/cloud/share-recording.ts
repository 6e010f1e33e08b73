/*
 * Collects email addresses, each with a permission to download, and shares one recording with them
 * in a single request. The rows live in a form array that the template draws: adding pushes a row,
 * and removing is disabled while only one is left. On submit the rows are validated and passed to
 * the service, which reports errors itself and answers whether it worked. The dialog closes on
 * success; on failure it stays open with what was typed.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormArray, FormControl, FormGroup, ReactiveFormsModule, Validators } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatInputModule } from "@angular/material/input";
import { addressRule } from "../../core/look/address-rule.ts";
import { Named } from "../../core/look/named.ts";
import { PastRecordedEventService } from "./past-recorded-event-service.ts";
import type { RecordedEventItem } from "./recorded-event.ts";

/**
 * A function, since every row needs controls of its own. The keys email and download_access go to
 * the platform's call unchanged through getRawValue, so they are part of the request and not just
 * names in the form. With nonNullable the values are typed as string and boolean, without null.
 */
const newRow = () =>
  new FormGroup({
    email: new FormControl("", { nonNullable: true, validators: [Validators.required, addressRule] }),
    download_access: new FormControl(false, { nonNullable: true }),
  });

/** Lets me choose who else may watch a recording of mine, and who may save it. */
@Component({
  selector: "share-recording",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    MatButton,
    MatCheckbox,
    MatDialogModule,
    MatIcon,
    MatIconButton,
    MatInputModule,
    Named,
    ReactiveFormsModule,
  ],
  template: `
    <h2 mat-dialog-title>Share recording</h2>
    <form [formGroup]="form" (ngSubmit)="submit()">
      <mat-dialog-content>
        @for (share of shares.controls; track share) {
          <div class="row" [formGroup]="share">
            <mat-form-field>
              <mat-label>Email</mat-label>
              <input matInput type="email" placeholder="Enter email address" formControlName="email" />
              <mat-error>{{ share.value.email ? "Invalid email address" : "Email is required" }}</mat-error>
            </mat-form-field>
            <mat-checkbox formControlName="download_access">May download</mat-checkbox>
            <button
              matIconButton
              type="button"
              named="Remove"
              [disabled]="shares.length === 1"
              (click)="shares.removeAt($index)"
            >
              <mat-icon>close</mat-icon>
            </button>
          </div>
        }
        <button matButton type="button" (click)="addShare()"><mat-icon>add</mat-icon>Add another person</button>
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton type="button" mat-dialog-close>Cancel</button>
        <button matButton="filled" [disabled]="isSaving" [attr.aria-busy]="isSaving">Share</button>
      </mat-dialog-actions>
    </form>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    .row {
      display: grid;
      grid-template-columns: 1fr auto auto;
      align-items: start;
      gap: var(--vimo-space-2);
    }
    .row mat-checkbox {
      margin-top: 34px;
    }
    .row button {
      margin-top: 24px;
    }
  `,
})
export class ShareRecordingComponent {
  readonly #recording = inject<RecordedEventItem>(MAT_DIALOG_DATA);
  readonly #recordings = inject(PastRecordedEventService);
  readonly #dialog = inject(MatDialogRef);
  /**
   * Starts with one row, so there is something to fill in. The form below wraps this same array,
   * so it must be declared first, and rows pushed here belong to the form too.
   */
  readonly shares = new FormArray([newRow()]);
  readonly form = new FormGroup({ shares: this.shares });
  /**
   * While this is true the host is inert, so neither the fields nor the buttons react until the
   * answer arrives.
   */
  isSaving = false;

  addShare() {
    this.shares.push(newRow());
  }

  async submit() {
    // Includes rows that were never visited, so that their errors show as well.
    this.shares.markAllAsTouched();
    // A second submit during a request would share twice. One invalid row holds back the whole
    // request: with one address filled in and one left empty, nothing is sent.
    if (this.isSaving || this.shares.invalid) return;
    this.isSaving = true;
    if (await this.#recordings.shareCloudRecording(this.#recording, this.shares.getRawValue())) this.#dialog.close();
    // Also reached after a failed request, because the service resolves with false instead of
    // throwing. Without this the dialog would stay inert and couldn't be tried again.
    this.isSaving = false;
  }
}
