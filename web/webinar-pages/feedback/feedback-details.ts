/*
 * Shows one respondent's submissions in a dialog. The person arrives whole as the dialog's data,
 * so nothing is loaded here. The submissions are put in order once, when the component is created,
 * and the template then turns each time and each answer into text through the two formatting
 * members.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { FeedbackAnswer, StoredFeedback } from "../../../protocol/rest/feedback-calls.ts";
import { formatInstant } from "../../core/dates/format.ts";
import type { Respondent } from "./feedback-figures.ts";

/** Everything that one person answered, the latest first. */
@Component({
  selector: "feedback-details",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogModule, MatIcon, MatIconButton],
  styles: `
    section + section {
      margin-top: 24px;
      padding-top: 16px;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    dt {
      margin-top: 16px;
      font: var(--mat-sys-title-small);
    }
    dd {
      margin: 4px 0 0;
      white-space: pre-line;
    }
    dt,
    dd,
    p,
    h2 {
      overflow-wrap: anywhere;
    }
  `,
  template: `
    <h2 mat-dialog-title>{{ respondent.name }}</h2>
    <mat-dialog-content>
      <p class="muted">{{ respondent.email }}</p>
      @for (submission of submissions; track submission.feedbackId) {
        <section>
          <p class="muted">{{ timeOf(submission) }}</p>
          <dl>
            @for (answer of submission.responses; track $index) {
              <dt>{{ answer.questionLabel }}</dt>
              <dd>{{ textOf(answer) }}</dd>
            } @empty {
              <dd>No detailed responses recorded.</dd>
            }
          </dl>
        </section>
      }
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class FeedbackDetails {
  readonly respondent = inject<Respondent>(MAT_DIALOG_DATA);
  /**
   * The list arrives with the earliest first. It is copied before it is reversed, because
   * `reverse` works in place and the page that opened the dialog reads the last entry as the
   * latest.
   */
  readonly submissions = [...this.respondent.submissions].reverse();

  timeOf = ({ submittedAt }: StoredFeedback) => formatInstant(submittedAt, "MMM d, yyyy, h:mm a");

  textOf({ questionType, answer }: FeedbackAnswer) {
    if (questionType === "nps") return `${String(answer)}/10`;
    // A 4 reads "⭐⭐⭐⭐ (4)". An answer that is no number gives no stars, but still stands in the
    // brackets.
    if (questionType === "star_rating") return `${"⭐".repeat(Number(answer) || 0)} (${String(answer)})`;
    // Several choices become one line, such as "Talks, Tea".
    return Array.isArray(answer) ? answer.join(", ") : String(answer);
  }
}
