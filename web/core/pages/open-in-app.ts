/*
 * A sheet at the bottom of the window with two answers, both of which clear `isPromptForApp` in
 * the shared app state. Opening the app then also hands over to the download method for the
 * phone's system.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { AppState } from "../app-state.ts";

/** Offers a phone's user to go on in the phone app. */
@Component({
  selector: "open-in-app",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  styles: `
    :host {
      position: fixed;
      inset: auto 0 0;
      display: grid;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-4);
      padding-bottom: calc(var(--vimo-space-4) + env(safe-area-inset-bottom));
      background: var(--mat-sys-surface);
      border-radius: var(--mat-sys-corner-large) var(--mat-sys-corner-large) 0 0;
      box-shadow: var(--mat-sys-level3);
    }
    b {
      font: var(--mat-sys-title-medium);
    }
  `,
  template: `
    <b>Vimo works better in the app</b>
    <button matButton="filled" (click)="openApp()">Open the app</button>
    <button matButton (click)="appState.isPromptForApp = false">Stay in the browser</button>
  `,
})
export class OpenInApp {
  readonly appState = inject(AppState);

  openApp() {
    this.appState.isPromptForApp = false;
    // Whatever doesn't name Android counts as iOS, and an iPad needs this: it may call itself a
    // Macintosh, so a search for "iPad" would miss it.
    if (/Android/i.test(navigator.userAgent)) this.appState.downloadAndroidApp();
    else this.appState.downloadIosApp();
  }
}
