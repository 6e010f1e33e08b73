/*
 * Plays one of two tutorial films in a dialog. The opener's data says which: with mobile true the
 * template builds the phone's player, otherwise the computer's. Just one video element exists at a
 * time, so the other film is not loaded.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { AppEnvironment } from "../../core/environment.ts";

/**
 * Put together once, when the module loads, and shared by both addresses below.
 */
const films = `${AppEnvironment.downloadSite}/downloads/video`;

/** A minute of the product, filmed on a computer or on a phone. */
@Component({
  selector: "tutorial-video-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogModule, MatIcon, MatIconButton],
  template: `
    <h2 mat-dialog-title>Vimo Tutorial</h2>
    <mat-dialog-content class="vimo-bleed">
      @if (data.mobile) {
        <video class="mobile" controls controlsList="nodownload" autoplay playsinline [src]="phone"></video>
      } @else {
        <video controls controlsList="nodownload" autoplay [src]="computer"></video>
      }
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    video {
      display: block;
      width: 100%;
      max-height: calc(100dvh - 120px);
      background: #1a1333;
    }
  `,
})
export class TutorialVideoDialogComponent {
  /**
   * Has to be given by the opener. Material supplies null when a dialog is opened without data,
   * and the template's data.mobile would then fail on the first render.
   */
  readonly data = inject<{ mobile: boolean }>(MAT_DIALOG_DATA);
  readonly computer = `${films}/tutorial.mp4`;
  /**
   * Its player has playsinline, without which phones such as the iPhone take the film out of the
   * dialog into their own full-screen player.
   */
  readonly phone = `${films}/mobile-tutorial.mp4`;
}
