/*
 * Tells the user where their events are, and offers the download that suits the device. The flags
 * of AppState choose the button: Android is asked first, then iOS, and with neither the heading
 * stands alone. A click calls the matching download method of AppState, so the panel keeps no
 * state of its own.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { AppState } from "../../core/app-state.ts";

/** Stands in place of the dashboard inside the phone app. */
@Component({
  selector: "phone-app-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  host: { class: "vimo-dark" },
  template: `
    <h1>Your events are in the Vimo phone app</h1>
    @if (appState.isAndroidWebView) {
      <button matButton="filled" class="vimo-large" (click)="appState.downloadAndroidApp()">
        <mat-icon class="android">android</mat-icon>Download Android App
      </button>
    } @else if (appState.isIOSWebView) {
      <button matButton="filled" class="vimo-large" (click)="appState.downloadIosApp()">Download iOS App</button>
    }
  `,
  styles: `
    :host {
      grid-column: 1 / -1;
      display: grid;
      place-content: center;
      justify-items: center;
      gap: var(--vimo-space-6);
      height: 100%;
      padding: var(--vimo-space-6);
      background: #1d2635;
      color: var(--mat-sys-on-surface);
      text-align: center;
    }
    h1 {
      font: var(--mat-sys-headline-small);
    }
    .android {
      color: #3ddb85;
    }
  `,
})
export class PhoneAppPanel {
  /**
   * Can't be a private # field, as the template reads the flags and calls the downloads through
   * it.
   */
  readonly appState = inject(AppState);
}
