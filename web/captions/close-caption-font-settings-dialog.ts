/*
 * Shows a card with a slider for the size of captions. Each `input` event of the slider goes to
 * `ccfontSetting`, so the number beside it follows while the thumb is dragged. The Close button
 * only sets `displayCloseCaptionFontDialog` to false: the card has no condition of its own, so
 * whoever places it must watch that field.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { RoomClient } from "../room/room-client.ts";

/** Only the size of captions, for screens without a caption bar. */
@Component({
  selector: "close-caption-font-settings-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, MatSlider, MatSliderThumb],
  host: { class: "card", role: "dialog", "aria-label": "Caption size" },
  template: `
    <button matIconButton aria-label="Close" (click)="roomClient.displayCloseCaptionFontDialog = false">
      <mat-icon>close</mat-icon>
    </button>
    <h2>Caption size</h2>
    <div class="size">
      <span>Small</span>
      <mat-slider min="12" max="28">
        <input
          #size
          matSliderThumb
          aria-label="Caption size"
          [value]="roomClient.closeCaptionFontSizeValue"
          (input)="roomClient.ccfontSetting({ value: size.valueAsNumber })"
        />
      </mat-slider>
      <span>Large</span>
      <span class="num"> {{ roomClient.closeCaptionFontSizeValue }}px </span>
    </div>
    <p>This is how the closed captions will look.</p>
  `,
  styles: `
    :host {
      position: absolute;
      z-index: var(--vimo-z-float);
      inset: 50% auto auto 50%;
      width: min(590px, 100% - 24px);
      padding: var(--vimo-space-4);
      translate: -50% -50%;
    }
    button {
      position: absolute;
      top: var(--vimo-space-2);
      right: var(--vimo-space-2);
    }
    h2 {
      font: var(--mat-sys-title-medium);
    }
    .size {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
    }
    mat-slider {
      flex: 1;
    }
    p {
      padding: var(--vimo-space-2);
      border-radius: var(--mat-sys-corner-small);
      background: #f4f6f7;
      color: #1b2127;
      font-size: 14px;
    }
  `,
})
export class CloseCaptionFontSettingsDialog {
  /**
   * Holds both the size and whether the card is open, so nothing is lost when the card goes away.
   * It can't be a `#` field, because the template uses it. The range of 12 to 28 is set on the
   * slider alone.
   */
  readonly roomClient = inject(RoomClient);
}
