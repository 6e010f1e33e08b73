/*
 * Shows either a form for adding a score overlay or, once studio.scoreOverlayIframe is set, a
 * button to remove it along with any trouble reported by the service. The service decides which of
 * the two is visible; the component keeps just the typed ids. Adding needs both ids to hold more
 * than blanks.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { StudioCanvasService } from "../programme/studio-canvas.ts";

/** The match whose score is over a cricket studio's picture. */
@Component({
  selector: "score-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatFormFieldModule, MatIcon, MatInput],
  styleUrl: "./panel.css",
  template: `
    @if (studio.scoreOverlayIframe) {
      @if (studio.scoreTrouble) {
        <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ studio.scoreTrouble }}</p>
      }
      <button matButton="tonal" class="wide" (click)="studio.removeScoreOverlay()">Remove Score Overlay</button>
    } @else {
      <mat-form-field>
        <mat-label>Match Id</mat-label>
        <input matInput maxlength="64" autocomplete="off" [(ngModel)]="matchId" />
      </mat-form-field>
      <mat-form-field>
        <mat-label>Club Id</mat-label>
        <input matInput maxlength="64" autocomplete="off" [(ngModel)]="clubId" />
      </mat-form-field>
      <button
        matButton="tonal"
        class="wide"
        [disabled]="!matchId.trim() || !clubId.trim()"
        (click)="studio.addScoreOverlay(clubId, matchId)"
      >
        Add Score Overlay
      </button>
    }
  `,
})
export class ScoreSection {
  readonly studio = inject(StudioCanvasService);
  /**
   * Goes to addScoreOverlay as the first argument, although the form asks for the match first.
   */
  clubId = "";
  /**
   * Like clubId, it outlives the form, so both fields are filled in again after the overlay is
   * removed.
   */
  matchId = "";
}
