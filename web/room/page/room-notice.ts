/*
 * Draws a centred message from its inputs alone, with the status role so that screen readers can
 * announce it.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";

/** A short text in place of a room, with buttons as its content. Without an icon, something is under way. */
@Component({
  selector: "room-notice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatProgressSpinner],
  host: { role: "status" },
  template: `
    @if (icon) {
      <span class="art"
        ><mat-icon>{{ icon }}</mat-icon></span
      >
    } @else {
      <mat-spinner diameter="40" />
    }
    <h2>{{ heading }}</h2>
    @if (text) {
      <p class="told muted">{{ text }}</p>
    }
    <div class="answers"><ng-content /></div>
  `,
  styles: `
    :host {
      display: grid;
      place-content: center;
      justify-items: center;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-6);
      text-align: center;
    }
    .art {
      display: grid;
      place-items: center;
      width: 72px;
      height: 72px;
      border-radius: 50%;
      background: var(--mat-sys-secondary-container);
      color: var(--mat-sys-on-secondary-container);
      --vimo-icon: 32px;
    }
    h2 {
      margin-top: var(--vimo-space-3);
      font: var(--mat-sys-headline-medium);
      text-wrap: balance;
    }
    p {
      white-space: pre-line;
      max-width: 46ch;
      font: var(--mat-sys-body-large);
    }
    .answers {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: var(--vimo-space-2);
      margin-top: var(--vimo-space-4);
    }
    .answers:empty {
      display: none;
    }
  `,
})
export class RoomNotice {
  /**
   * Angular refuses a template that doesn't set this, so the empty default is only there for the
   * field's type.
   */
  @Input({ required: true }) heading = "";
  /**
   * Line breaks in it are kept, as the paragraph's style is `pre-line`. When empty, the paragraph
   * is left out.
   */
  @Input() text = "";
  /**
   * The name of an icon for `mat-icon`. A notice about something that has ended or failed must set
   * it, as otherwise the spinner suggests that it is still going on.
   */
  @Input() icon = "";
}
