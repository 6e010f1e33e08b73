/*
 * A static notice that explains why cameras stay closed at this address, and offers a command that
 * starts the desktop app against the same server. It doesn't check the address itself, so whoever
 * shows it decides when it applies.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { CopyService } from "../copy-service.ts";

/** Shown in place of the page where browsers open no camera: at plain http addresses of other machines. */
@Component({
  selector: "insecure-address",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  styleUrl: "./notice-page.css",
  styles: `
    .empty p {
      max-width: 440px;
    }
    code {
      margin-bottom: var(--vimo-space-2);
      overflow-wrap: anywhere;
    }
  `,
  template: `
    <main class="empty">
      <span class="art"><mat-icon>no_photography</mat-icon></span>
      <b>Browsers can't meet at this address</b>
      <p class="muted">They open cameras and microphones only where the address begins with https.</p>
      <p>Ask your host for such an address, or join with Vimo's desktop app. On a computer that has it, run</p>
      <code>{{ command }}</code>
      <button matButton (click)="copying.copy(command, 'Command copied')">
        <mat-icon>content_copy</mat-icon>Copy command
      </button>
    </main>
  `,
})
export class InsecureAddress {
  readonly copying = inject(CopyService);
  /**
   * The origin holds the scheme, host and port but no path, so a page opened at /room/7 gives the
   * same command as the start page. The text on the page and the copy button share this field, so
   * what is copied is what people read.
   */
  readonly command = `VIMO_BACKEND=${location.origin} npm start`;
}
