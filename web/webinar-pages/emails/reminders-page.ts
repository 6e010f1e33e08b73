/*
 * Asks for a press of a button, then tells the server to end the reminders that belong to an
 * access code. Three fields drive the template: the question stays until the call succeeds, and a
 * failure is shown above the button.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { PageFrame } from "../public-page/page-frame.ts";

/** Page that the last line of a mail opens to stop reminders, by a button as mail programs open links by themselves. */
@Component({
  selector: "reminders-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, PageFrame],
  styleUrl: "../public-page/join-paid-event-page.css",
  template: `
    <page-frame background="#F2F2F5" [canGoBack]="false">
      <section class="card state">
        @if (isDone) {
          <h1>No more reminders</h1>
          <p class="muted">You keep your seat and your access code.</p>
        } @else {
          <h1>End the reminders?</h1>
          <p class="muted">You will get no more reminders of this webinar. You keep your seat.</p>
          @if (problem) {
            <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
          }
          <button matButton="filled" [disabled]="isAsking" [attr.aria-busy]="isAsking" (click)="end()">
            End reminders
          </button>
        }
      </section>
    </page-frame>
  `,
})
export class RemindersPage {
  readonly #remote = inject(WebinarRemote);
  @Input() accessCode = "";
  isDone = false;
  isAsking = false;
  problem = "";

  async end() {
    // Disables the button during the call, so a second press can't send the request twice.
    this.isAsking = true;
    // Takes away the message of an earlier try before the new one starts.
    this.problem = "";
    try {
      await this.#remote.endReminders(this.accessCode);
      // Reached just when the call didn't throw. It replaces the question and its button with the
      // confirmation.
      this.isDone = true;
    } catch (error) {
      this.problem = reasonOf(error, "This didn't arrive. Check your connection, then try again");
    }
    // Runs after success and failure alike, since the catch lets nothing through. After a failure
    // the button works again.
    this.isAsking = false;
  }
}
