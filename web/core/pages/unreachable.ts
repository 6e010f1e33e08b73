/*
 * A notice with a button for trying again, which leaves the work to its parent: a click only emits
 * `retry`, and the parent reports progress through `busy`.
 */
import { ChangeDetectionStrategy, Component, input, output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { askedAt } from "../rest/remote.ts";

@Component({
  selector: "platform-unreachable",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  styleUrl: "./notice-page.css",
  template: `
    <div class="empty" role="alert">
      <span class="art"><mat-icon>cloud_off</mat-icon></span>
      <b>Vimo can't be reached{{ askedAt }}</b>
      <p class="muted">Check your connection. You stay signed in.</p>
      <button matButton="filled" [disabled]="busy()" [attr.aria-busy]="busy()" (click)="retry.emit()">Try again</button>
    </div>
  `,
})
export class PlatformUnreachable {
  /**
   * Templates see members of the class but no imports, so the imported value needs a field.
   */
  readonly askedAt = askedAt;
  /**
   * While this is true the button is disabled, so a second attempt can't start during the first.
   */
  readonly busy = input(false);
  readonly retry = output();
}
