/*
 * Gives `place` a button that opens and ends full screen, with icon and label taken from `isFull`.
 * The state is read from the page each time rather than kept here, so it stays right when the
 * browser ends full screen by itself.
 */
import { ChangeDetectionStrategy, Component, Input, type OnDestroy } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../core/look/named.ts";
import { fillScreen, fillsScreen } from "./fill-screen.ts";

/**
 * Shows a place in full screen, and back. The button of a browser's own player would hide toasts, marks and captions.
 */
@Component({
  selector: "fill-screen-button",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  template: `
    <button matIconButton class="vimo-small" [named]="isFull ? 'Minimize' : 'Full screen'" (click)="toggle()">
      <mat-icon>{{ isFull ? "fullscreen_exit" : "fullscreen" }}</mat-icon>
    </button>
  `,
  styles: `
    button {
      background: var(--vimo-tile-chip);
      color: var(--vimo-on-tile-chip);
    }
  `,
})
export class FillScreenButton implements OnDestroy {
  @Input({ required: true }) place!: HTMLElement;

  get isFull() {
    return fillsScreen(this.place);
  }

  /**
   * A tile can vanish while it fills the screen; without this the browser would stay in full
   * screen.
   */
  ngOnDestroy() {
    if (this.isFull) void document.exitFullscreen();
  }

  toggle() {
    // Ended through the document, as the element in full screen may be the whole page instead of
    // `place`.
    if (this.isFull) void document.exitFullscreen();
    else fillScreen(this.place, this.place.querySelector("video"));
  }
}
