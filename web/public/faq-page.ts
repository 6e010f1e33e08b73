/*
 * Shows a list of questions with their answers inside the common frame of public pages. Each entry
 * is a pair of question and answer, and line breaks within an answer are kept by its style.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { PublicPage } from "./public-page.ts";
import { questions } from "./texts/questions.ts";

@Component({
  selector: "frequentlyasked",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PublicPage],
  template: `
    <public-page
      heading="FREQUENTLY ASKED QUESTIONS"
      summary="How to schedule, host and attend events with Vimo: groups, chat, whiteboard, polls and more."
    >
      @for (entry of questions; track entry) {
        <h6 aria-level="2">{{ entry[0] }}</h6>
        <p>{{ entry[1] }}</p>
      }
    </public-page>
  `,
  styles: `
    h6 {
      margin: 0 0 var(--vimo-space-1);
      font: var(--mat-sys-title-medium);
    }
    p {
      margin-bottom: var(--vimo-space-6);
      white-space: pre-line;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class FaqPage {
  /**
   * Templates see only members of the class, so the imported list needs a field.
   */
  readonly questions = questions;
}
