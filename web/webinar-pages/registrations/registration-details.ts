/*
 * Shows one registration in a dialog and lets the host decide on it. The data is read once as the
 * component is created, and the facts are built from it. The buttons close the dialog with
 * "approve" or "reject", and the caller has to carry that out, since nothing is changed here.
 * Somebody pending can be approved or rejected, somebody confirmed or paid can be rejected, and
 * somebody rejected can be approved again.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { AppState } from "../../core/app-state.ts";
import { formatInstant, timePattern } from "../../core/dates/format.ts";
import { isIn, priceOf, type RegistrationRecord } from "./registration-record.ts";

interface DetailsData {
  row: RegistrationRecord;
  /**
   * Leaves out price, payment method and transaction.
   */
  isAttendeesMode: boolean;
}

/** All that is known of somebody who registered. Closes with what the host wants to do about them. */
@Component({
  selector: "registration-details",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton],
  styles: `
    h2,
    p {
      overflow-wrap: anywhere;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 4px 10px;
    }
    dl {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 14px;
      margin: 16px 0;
    }
    dt {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-label-medium);
    }
    dd {
      margin: 2px 0 0;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    .answers {
      grid-template-columns: minmax(0, 1fr);
    }
    h3 {
      font: var(--mat-sys-title-small);
    }
    .chip {
      text-transform: capitalize;
    }
  `,
  template: `
    <h2 mat-dialog-title>{{ row.name }}</h2>
    <mat-dialog-content>
      <p>
        <span class="muted">{{ row.email }}</span>
        <span class="chip" [class.ok]="isIn(row)" [class.warn]="row.status === 'pending'">{{ row.status }}</span>
      </p>
      <dl>
        @for (fact of facts; track fact.name) {
          <div>
            <dt>{{ fact.name }}</dt>
            <dd>{{ fact.value }}</dd>
          </div>
        }
      </dl>
      @if (row.customAnswers.length) {
        <h3>Form Responses</h3>
        <dl class="answers">
          @for (one of row.customAnswers; track $index) {
            <div>
              <dt>{{ one.question }}</dt>
              <dd>{{ one.answer }}</dd>
            </div>
          }
        </dl>
      }
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      @if (row.status !== "rejected") {
        <button matButton="tonal" class="vimo-plain" mat-dialog-close="reject">Reject</button>
      }
      @if (!isIn(row)) {
        <button matButton="filled" mat-dialog-close="approve">
          {{ row.status === "rejected" ? "Re-Approve" : "Approve" }}
        </button>
      }
    </mat-dialog-actions>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class RegistrationDetails {
  readonly #data = inject<DetailsData>(MAT_DIALOG_DATA);
  /**
   * The template reads the row through this field, as it can't reach a private `#data`. Field
   * order counts here: `#data` has to be set first, and `row` and `#clock` before `facts`.
   */
  readonly row = this.#data.row;
  /**
   * A template sees members of its class and not imports, so the function is made a field.
   */
  readonly isIn = isIn;
  /**
   * `inject` works here because field initialisers run while the component is being created. The
   * preference is read once, so a change doesn't reach a dialog that is already open.
   */
  readonly #clock = timePattern(inject(AppState).UserPreference);
  /**
   * Names have to differ, as the template tracks the facts by them. Missing values arrive as text
   * from `recordOf`, such as "Not Assigned" for the access code, so no fact needs a check for
   * null.
   */
  readonly facts = [
    { name: "Registered on", value: formatInstant(this.row.date, `dd MMM yyyy, ${this.#clock}`) },
    { name: "Access code", value: this.row.accessCode },
    ...(this.#data.isAttendeesMode
      ? []
      : [
          { name: "Price", value: priceOf(this.row) },
          { name: "Payment Method", value: this.row.paymentMethod },
          { name: "Transaction ID", value: this.row.transactionId },
        ]),
  ];
}
