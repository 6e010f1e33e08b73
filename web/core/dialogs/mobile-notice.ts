/*
 * Tells a phone's user that a feature needs the app, and offers the download only where the phone
 * app is offered. The button picks the store by the browser's user agent and leaves the download
 * itself to the app's state.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { AppState } from "../app-state.ts";
import { phoneApp } from "../phone-app.ts";

/** In a phone's browser: this needs the phone app. */
@Component({
  selector: "mobile-notice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton],
  template: `
    <mat-dialog-content>
      <p>This feature isn’t available on mobile web. Please download the app to use it.</p>
      @if (phoneApp.isOffered) {
        <button matButton="filled" class="vimo-large" (click)="downloadMobileApp()">Download Mobile App</button>
      }
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    mat-dialog-content {
      display: grid;
      gap: var(--vimo-space-5);
    }
    p {
      padding: var(--vimo-space-5) 40px 0 0; /* beside the close button */
    }
  `,
})
export class MobileNotice {
  readonly #appState = inject(AppState);
  /**
   * Templates reach only members of their class, so the imported object is repeated here.
   */
  readonly phoneApp = phoneApp;

  downloadMobileApp() {
    // Upper and lower case don't matter. Whatever doesn't name Android gets the iOS app, so there
    // is no third case.
    if (/Android/i.test(navigator.userAgent)) this.#appState.downloadAndroidApp();
    else this.#appState.downloadIosApp();
  }
}
