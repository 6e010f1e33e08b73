/*
 * Shows a picture with a play button and opens the tutorial film in a dialog when it is pressed.
 * The card picks between the phone's and the computer's film by isDesktopView and passes the
 * choice on as the dialog's data. TutorialVideoDialogComponent then turns that choice into the
 * address of a film.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { isDesktopView } from "../../core/device.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { AppEnvironment } from "../../core/environment.ts";
import { TutorialVideoDialogComponent } from "./tutorial-video-dialog.ts";

/** Opens the film for this kind of device. */
@Component({
  selector: "tutorial-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    <button type="button" class="card" (click)="desktopTutorial()">
      <img alt="Vimo tutorial" [src]="picture" />
      <span class="play"><mat-icon class="fill">play_arrow</mat-icon></span>
      <b>Vimo Tutorial</b>
      <span class="muted">One minute, without sound</span>
    </button>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
    }
    button {
      position: relative;
      display: grid;
      gap: var(--vimo-space-1);
      width: min(640px, 100%);
      padding: 0 0 var(--vimo-space-4);
      overflow: hidden;
      border: 0;
      color: inherit;
      font: inherit;
      cursor: pointer;
    }
    img {
      width: 100%;
      aspect-ratio: 16 / 9;
      margin-bottom: var(--vimo-space-2);
      object-fit: cover;
    }
    .play {
      position: absolute;
      top: calc(50% - 36px - var(--vimo-space-8));
      left: calc(50% - 36px);
      display: grid;
      place-items: center;
      width: 72px;
      height: 72px;
      border-radius: 50%;
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
      transition: scale var(--vimo-fast) var(--vimo-ease);
      --vimo-icon: 40px;
    }
    button:hover .play {
      scale: 1.08;
    }
    b {
      font: var(--mat-sys-title-large);
    }
  `,
})
export class TutorialCard {
  readonly #dialog = inject(MatDialog);
  /**
   * A still picture from the folder that also holds the films of the dialog. It is put together
   * once for each card, so the card itself loads no video.
   */
  readonly picture = `${AppEnvironment.downloadSite}/downloads/video/tutorial.jpg`;

  /**
   * Handles the press on the card for both kinds of device, phones included, whatever its name
   * says.
   */
  desktopTutorial() {
    // The dialog expects exactly this shape, an object with mobile. The value is the opposite of
    // isDesktopView and is taken at the moment of the press.
    const data = { mobile: !isDesktopView };
    // The fixed id stands for the one tutorial dialog. Material refuses a second open dialog with
    // the same id, so a double press must not get as far as opening two. The width follows the
    // film: 390px with mobile true, 1080px otherwise.
    openOnce(this.#dialog, TutorialVideoDialogComponent, {
      id: "tutorial",
      width: data.mobile ? "390px" : "1080px",
      data,
    });
  }
}
