/*
 * Tells visitors that a feature needs the phone app and offers the button for their system. The
 * system is read once, when the page is made, and the click is handed to the app's state, which
 * does the rest. For a system other than Android or iOS, the heading stands without a button.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { AppState } from "../core/app-state.ts";
import { phoneSystem } from "../core/phone-app.ts";

/** The page to which phones are led when what they want is in the phone app. */
@Component({
  selector: "app-download-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  styleUrl: "../core/pages/notice-page.css",
  styles: `
    :host {
      justify-items: center;
      gap: var(--vimo-space-6);
      padding: var(--vimo-space-6);
      text-align: center;
    }
    h1 {
      max-width: 30ch;
      font: var(--mat-sys-headline-small);
      text-wrap: balance;
    }
  `,
  template: `
    <h1>This feature is only available on our app. Download the app to enjoy the full Vimo experience.</h1>
    @if (system === "Android") {
      <button matButton="filled" class="vimo-large" (click)="appState.downloadAndroidApp()">
        <mat-icon>android</mat-icon>Open/Download App
      </button>
    } @else if (system === "iOS") {
      <button matButton="filled" class="vimo-large" (click)="appState.downloadIosApp()">Download iOS App</button>
    }
  `,
})
export class AppDownloadPageComponent {
  readonly appState = inject(AppState);
  readonly system = phoneSystem;

  constructor() {
    // Nothing in this class turns the offer on again when the page is left.
    this.appState.isPromptForApp = false; // the offer would cover this page
  }
}
