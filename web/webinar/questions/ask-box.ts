/*
 * Takes a question from the audience through a text box that unfolds on focus. The text and the
 * two options are bound straight to the state that QuestionActions reads when Send is pressed, so
 * nothing is handed over as an argument. Sending empties that text at once and a refusal puts it
 * back, and the box shows both through the same binding. Only whether the box is unfolded belongs
 * to the component.
 */
import { CdkTextareaAutosize } from "@angular/cdk/text-field";
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { QuestionActions } from "./question-actions.ts";

/** Where the audience asks. How a question is sent stays chosen for the next one. */
@Component({
  selector: "ask-box",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkTextareaAutosize, FormsModule, MatButton, MatIcon, MatMenu, MatMenuItem, MatMenuTrigger],
  styleUrl: "./write-box.css",
  styles: `
    .muted {
      margin-top: var(--vimo-space-2);
      font: var(--mat-sys-body-small);
    }
    small {
      display: block;
      font: var(--mat-sys-body-small);
      color: var(--mat-sys-on-surface-variant);
    }
  `,
  template: `
    <textarea
      cdkTextareaAutosize
      cdkAutosizeMaxRows="6"
      maxlength="2000"
      placeholder="Type your question..."
      aria-label="Type your question..."
      [cdkAutosizeMinRows]="isExpanded ? 3 : 1"
      [(ngModel)]="draft.typeYourQuestion"
      (focus)="isExpanded = true"
    ></textarea>
    @if (isExpanded) {
      @if (how) {
        <p class="muted" role="status">{{ how }}</p>
      }
      <div class="row">
        <button matButton class="vimo-small" [matMenuTriggerFor]="options"><mat-icon>tune</mat-icon>Options</button>
        <span class="grow"></span>
        <button matButton class="vimo-small" (click)="isExpanded = false">Cancel</button>
        <button matButton="filled" class="vimo-small" (click)="actions.submitQuestionAttendees()">Send</button>
      </div>
    }
    <mat-menu #options yPosition="above">
      @if (draft.displayQuestionAnonymous) {
        <button
          mat-menu-item
          role="menuitemcheckbox"
          [attr.aria-checked]="draft.isQuestionAnonymous"
          (click)="draft.isQuestionAnonymous = !draft.isQuestionAnonymous; $event.stopPropagation()"
        >
          <mat-icon>{{ draft.isQuestionAnonymous ? "check_box" : "check_box_outline_blank" }}</mat-icon>
          Send anonymously<small>Nobody learns your name, not even the host</small>
        </button>
      }
      <button
        mat-menu-item
        role="menuitemcheckbox"
        [attr.aria-checked]="draft.isQuestionPrivately"
        (click)="draft.isQuestionPrivately = !draft.isQuestionPrivately; $event.stopPropagation()"
      >
        <mat-icon>{{ draft.isQuestionPrivately ? "check_box" : "check_box_outline_blank" }}</mat-icon>
        Send privately<small>Only the host and the presenters read it</small>
      </button>
    </mat-menu>
  `,
})
export class AskBox {
  readonly actions = inject(QuestionActions);
  /**
   * The very object that submitQuestionAttendees reads. A copy here would leave it sending old
   * text and options.
   */
  readonly draft = this.actions.webinarService;
  /**
   * Read once, at creation: a box that is drawn again over unsent text starts unfolded, so its
   * options and Send are in reach. Cancel merely folds the box and keeps the text.
   */
  isExpanded = this.draft.typeYourQuestion !== "";

  /** How the question will be sent, shown before that as a name can't be taken back. */
  get how() {
    const { isQuestionAnonymous, isQuestionPrivately, displayQuestionAnonymous } = this.draft;
    // The tick can outlast the host's permission, and the menu then no longer offers the option.
    // submitQuestionAttendees sends without a name only if both flags are set, so this case must
    // be told before the marks below could promise "without your name".
    if (isQuestionAnonymous && !displayQuestionAnonymous)
      return "The host has switched off anonymous questions: this one goes with your name.";
    const marks = [
      isQuestionAnonymous ? "without your name" : "",
      isQuestionPrivately ? "to the host and the presenters only" : "",
    ];
    // Drops the empty marks first, so that no stray comma is left. With both options on, the
    // result is "Goes without your name, to the host and the presenters only."
    const said = marks.filter(Boolean).join(", ");
    // With neither option on this is "", which the template takes as nothing to show.
    return said && `Goes ${said}.`;
  }
}
