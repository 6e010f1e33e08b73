/*
 * Lets users change how captions look and writes each change straight to `CaptionSettingsService`.
 * The setters send patches there and the getters read the result back, so the dialog holds no copy
 * of the settings that could differ. At each change detection `ngDoCheck` compares the side panel
 * and the captions with what it saw the time before, and moves or closes the dialog accordingly.
 */
import { CdkDrag, CdkDragHandle } from "@angular/cdk/drag-drop";
import { ChangeDetectionStrategy, Component, type DoCheck, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatDialogRef } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { SidePanel } from "../room/client/side-panel.ts";
import { RoomClient } from "../room/room-client.ts";
import {
  CAPTION_LIMITS,
  CAPTION_SIZE_PRESETS,
  type CaptionPrefs,
  CaptionSettingsService,
} from "./caption-settings-service.ts";
import { InlineSvgIconComponent } from "./text/inline-svg-icon.ts";
import { tintOf } from "../core/look/avatar.ts";

const sources = {
  english: "English, made without any outside service",
  model: "Made without any outside service",
  service: "Made by an outside service",
};

/** How captions look, changed at once. */
@Component({
  selector: "caption-settings-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CdkDrag,
    CdkDragHandle,
    InlineSvgIconComponent,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIcon,
    MatIconButton,
    MatSlider,
    MatSliderThumb,
    MatSlideToggle,
  ],
  templateUrl: "./caption-settings-dialog.html",
  styleUrl: "./caption-settings-dialog.css",
})
export class CaptionSettingsDialogComponent implements DoCheck {
  readonly matdiaRef = inject<MatDialogRef<unknown>>(MatDialogRef);
  readonly prefsService = inject(CaptionSettingsService);
  readonly #room = inject(RoomClient);
  readonly #panel = inject(SidePanel);
  /**
   * Begins with the present state, so a panel that was open before the dialog doesn't close it.
   */
  #panelShown = this.#panel.shown;
  /**
   * No real width is negative, so the first check sets the position.
   */
  #panelWidth = -1;
  /**
   * Begins as false, so a dialog opened while captions are off stays open; only a change from on
   * to off closes it.
   */
  #wereOn = false;
  readonly limits = CAPTION_LIMITS;
  readonly presets = CAPTION_SIZE_PRESETS;
  readonly widths: { id: CaptionPrefs["width"]; label: string }[] = [
    { id: "narrow", label: "Narrow" },
    { id: "medium", label: "Medium" },
    { id: "wide", label: "Wide" },
  ];
  readonly sampleNameColor = tintOf("Sample speaker");

  /** My own name, as nobody else has spoken yet. */
  get sampleSpeaker() {
    return this.#room.ME_me?.displayName ?? "";
  }

  /** Moves aside for the side panel, closes when a panel covers the window, and ends with the captions. */
  ngDoCheck() {
    const { shown, taken, covers } = this.#panel;
    // In a window of 1200 pixels, with 16 to a rem, 768 would be left over, which is limited to
    // 24. Beside a panel of 360 the dialog then sits 384 pixels from the right edge.
    if (taken !== this.#panelWidth)
      this.matdiaRef.updatePosition({
        top: "72px",
        right: `calc(clamp(8px, 100vw - 27rem, 24px) + ${String(taken)}px)`,
      });
    if (shown && shown !== this.#panelShown && covers) this.close();
    // While there is no `ME_me`, the last known state holds, so its absence isn't taken for
    // captions being turned off.
    const areOn = this.#room.ME_me?.isCCDisplaying ?? this.#wereOn;
    if (this.#wereOn && !areOn) this.close();
    this.#wereOn = areOn;
    this.#panelShown = shown;
    this.#panelWidth = taken;
  }

  get prefs() {
    return this.prefsService.prefs;
  }

  get source() {
    return sources[this.#room.captionSource ?? "model"];
  }

  get opacityPercent() {
    // The setting is a fraction and the slider's figure a percentage. Rounding is needed because
    // 100 * 0.57 gives 56.99999999999999.
    return Math.round(100 * this.prefs.opacity);
  }

  get previewWidthPx() {
    return this.prefsService.widthPx;
  }

  setFont(value: number) {
    this.prefsService.set({ fontSize: value });
  }

  /**
   * Steps beyond the limits do no harm: at 36, one more is cut back to 36 by the service.
   */
  stepFont(step: number) {
    this.setFont(this.prefs.fontSize + step);
  }

  setOpacity(percent: number) {
    this.prefsService.set({ opacity: percent / 100 });
  }

  setWidth(width: CaptionPrefs["width"]) {
    this.prefsService.set({ width });
  }

  setShowNames(showNames: boolean) {
    this.prefsService.set({ showNames });
  }

  resetAll() {
    this.prefsService.resetLook();
    this.prefsService.resetPosition();
  }

  close() {
    this.matdiaRef.close();
  }

  readonly pixels = (size: number) => `${String(size)} pixels`;
  readonly percent = (value: number) => `${String(value)} percent`;
}
