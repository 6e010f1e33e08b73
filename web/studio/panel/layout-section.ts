/*
 * Offers the controls for arranging the videos: edit and save the layout, reset it, fill the
 * stage, and pick an aspect ratio. It is a plain view on StudioCanvasService, which holds the
 * state and does the work. One button serves as both Edit and Save, depending on
 * isVideoLayoutEditMode. Without videos, editing and filling are disabled, yet Save stays usable,
 * so that edit mode can be left even if the last video goes away meanwhile. Reset appears during
 * editing and while a custom layout is set.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { StudioCanvasService } from "../programme/studio-canvas.ts";

/** How people are arranged on the stage, and in which shape. */
@Component({
  selector: "layout-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatButtonToggleModule, MatIcon],
  styleUrl: "./panel.css",
  styles: `
    mat-button-toggle-group {
      display: flex;
    }
    mat-button-toggle {
      flex: 1;
    }
    .label {
      display: block;
      padding-bottom: 6px;
      font: var(--mat-sys-label-medium);
    }
  `,
  template: `
    <div class="actions">
      @let isEdited = studio.isVideoLayoutEditMode;
      <button
        class="vimo-small"
        [matButton]="isEdited ? 'filled' : 'tonal'"
        [disabled]="!isEdited && !studio.videos.length"
        (click)="isEdited ? studio.saveVideoLayout() : studio.editVideoLayout()"
      >
        @if (!isEdited) {
          <mat-icon>open_with</mat-icon>
        }
        {{ isEdited ? "Save Layout" : "Edit Layout" }}
      </button>
      @if (studio.isSetCustomVideoLayout || studio.isVideoLayoutEditMode) {
        <button matButton="tonal" class="vimo-small vimo-plain" (click)="studio.resetVideoLayout()">
          Reset Layout
        </button>
      }
      <button
        matButton="tonal"
        class="vimo-small vimo-plain"
        [disabled]="!studio.videos.length"
        (click)="studio.setFullStageVideoLayout()"
      >
        <mat-icon>fit_screen</mat-icon>Fill The Stage
      </button>
    </div>
    <div>
      <span class="label" aria-hidden="true">Videos Aspect Ratio</span>
      <mat-button-toggle-group
        hideSingleSelectionIndicator
        aria-label="Videos Aspect Ratio"
        [value]="studio.videoAspectRatio"
        (change)="studio.changeVideoAspectRatio($event.value)"
      >
        <mat-button-toggle value="16/9">16:9</mat-button-toggle>
        <mat-button-toggle value="4/3">4:3</mat-button-toggle>
        <mat-button-toggle value="1/1">1:1</mat-button-toggle>
      </mat-button-toggle-group>
    </div>
  `,
})
export class LayoutSection {
  /**
   * Public because the template reads it; a # field could not be reached from there. The toggle
   * values, such as "16/9", go to the service as strings.
   */
  readonly studio = inject(StudioCanvasService);
}
