/*
 * Shows a card in the corner of the window while there is an update that the user hasn't put off.
 * It holds no state of its own: the service's status picks the download button, the progress bar
 * or the restart button, and each click goes back to the service. Dismissing makes `isOffered`
 * false, which takes the card away.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatProgressBar } from "@angular/material/progress-bar";
import { AppUpdatesService } from "./app-updates-service.ts";

/**
 * `state` is a plain field of the service and no signal, so this view has to be checked eagerly to
 * follow it. Progress is a percentage: 30 of 120 bytes give 25. While the total is 0 the bar has
 * no fixed value, and `|| 1` avoids a division by zero.
 */
@Component({
  selector: "update-banner",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatProgressBar],
  styles: `
    section {
      position: fixed;
      right: var(--vimo-space-4);
      bottom: var(--vimo-space-4);
      width: min(360px, calc(100vw - 32px));
      display: grid;
      grid-template-columns: auto 1fr auto;
      align-items: center;
      gap: var(--vimo-space-2) var(--vimo-space-3);
      padding: var(--vimo-space-3) var(--vimo-space-4);
      background: var(--mat-sys-surface);
      border-radius: var(--mat-sys-corner-medium);
      box-shadow: var(--mat-sys-level3);
    }
    b {
      font: var(--mat-sys-title-small);
    }
    mat-progress-bar,
    .main {
      grid-column: 1 / -1;
    }
    .main {
      justify-self: end;
    }
  `,
  template: `
    @if (updates.isOffered && updates.state; as state) {
      <section role="status">
        <mat-icon>system_update_alt</mat-icon>
        <b>Vimo {{ state.version }} {{ state.status === "ready" ? "is ready" : "is available" }}</b>
        <button matIconButton class="vimo-small" aria-label="Later" (click)="updates.dismiss()">
          <mat-icon>close</mat-icon>
        </button>
        @switch (state.status) {
          @case ("available") {
            <button matButton="filled" class="vimo-small main" (click)="updates.download()">Download</button>
          }
          @case ("downloading") {
            <mat-progress-bar
              aria-label="Downloading the update"
              [mode]="state.totalBytes ? 'determinate' : 'indeterminate'"
              [value]="(100 * state.receivedBytes) / (state.totalBytes || 1)"
            />
          }
          @case ("ready") {
            <button matButton="filled" class="vimo-small main" (click)="updates.install()">Restart and update</button>
          }
        }
      </section>
    }
  `,
})
export class UpdateBanner {
  readonly updates = inject(AppUpdatesService);
}
