/*
 * Shows the highlighted question with its asker and a button whose effect depends on who presses
 * it. The question, the right to answer and the hidden id are all read from the webinar service
 * that QuestionActions holds. Closing either goes through those actions or just writes the id into
 * that service.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Avatar } from "../../core/look/avatar.ts";
import { Named } from "../../core/look/named.ts";
import { QuestionActions } from "../questions/question-actions.ts";

/** The question on everybody's stage. Those who answer can take it off, the others hide it for themselves. */
@Component({
  selector: "highlighted-question",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatIcon, MatIconButton, Named],
  host: { role: "status" },
  template: `
    @if (state.highlightedQuestionAndAnswer; as item) {
      <span class="grip" aria-hidden="true"></span>
      <app-avatar class="s36" [name]="asker" />
      <div class="grow">
        <b class="muted">{{ asker }} asks</b>
        <p>{{ item.question.questionText }}</p>
      </div>
      <button matIconButton class="vimo-small" [named]="closeText" (click)="close()">
        <mat-icon>close</mat-icon>
      </button>
    }
  `,
  styles: `
    /* At the upper edge of what is presented: the faces above it stay free. */
    :host {
      --ceiling: var(--slides-top, 0px);
      display: flex;
      gap: 12px;
      width: 420px;
      padding: 18px 8px 14px 14px;
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface);
      box-shadow: var(--mat-sys-level4);
    }
    .grip {
      position: absolute;
      top: 7px;
      left: calc(50% - 20px);
      width: 40px;
      height: 4px;
      background: radial-gradient(circle, var(--mat-sys-outline) 2px, transparent 2.5px) 0 0 / 8px 4px;
    }
    b {
      font: var(--mat-sys-label-medium);
    }
    p {
      max-height: 40vh;
      margin-top: 2px;
      overflow: auto;
      font: var(--mat-sys-title-medium);
      overflow-wrap: anywhere;
      text-wrap: balance;
    }
  `,
})
export class HighlightedQuestion {
  readonly #actions = inject(QuestionActions);
  readonly state = this.#actions.webinarService;

  /**
   * The empty object stands in while no question is highlighted, so that reading the fields
   * doesn't throw. Anonymity comes before the name: an anonymous question never shows peerName,
   * even if it has one.
   */
  get asker() {
    const { isAnonymous, peerName } = this.state.highlightedQuestionAndAnswer?.question ?? {};
    return isAnonymous ? "Anonymous Attendee" : (peerName ?? "");
  }

  /**
   * Must branch on the same flag as close, or the button would promise something else than it
   * does.
   */
  get closeText() {
    return this.state.answersAudience ? "Remove highlight" : "Hide";
  }

  close() {
    const id = this.state.highlightedQuestionAndAnswer?.id ?? "";
    // Those who answer hand the id to the shared action, without waiting for it. For the others
    // the id is only remembered; WebinarOverlays compares it with the current question, so a
    // question with another id appears again.
    if (this.state.answersAudience) void this.#actions.questionAnswerHighlighted(id);
    else this.state.localDismissedHighlight = id;
  }
}
