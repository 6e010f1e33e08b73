/*
 * Draws the caption bar from state that lives elsewhere: the room client holds the two speaker
 * slots and the display flags, the settings service holds look and position. The getters are read
 * again at each change detection, so only the computed place is kept here. Dragging runs the other
 * way: `moved` writes the new position into the preferences, and letting go of the pointer or a
 * key saves them.
 */
import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  inject,
  ViewChild,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatTooltip } from "@angular/material/tooltip";
import { Floating, type Place } from "../room/page/floating.ts";
import { RoomClient } from "../room/room-client.ts";
import { liftOverFilm } from "../room/tiles/fill-screen.ts";
import { Named } from "../core/look/named.ts";
import type { LiveCaptionLine } from "./caption-lines.ts";
import { type CaptionPrefs, CaptionSettingsService } from "./caption-settings-service.ts";
import { captionSettingsId, openCaptionSettings } from "./open-caption-settings.ts";
import { TranscriptStudioService } from "./studio/transcript-studio.ts";
import { InlineSvgIconComponent } from "./text/inline-svg-icon.ts";
import { tintOf } from "../core/look/avatar.ts";

/** Shows who says what, over the room. */
@Component({
  selector: "live-caption-bar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Floating, InlineSvgIconComponent, MatIconButton, MatTooltip, Named],
  template: `
    @if (show) {
      <section
        #bar
        floating="captions"
        tabindex="-1"
        aria-label="Live captions"
        [putAt]="place"
        [style.width.px]="prefsService.widthPx"
        [style.font-size.px]="prefs.fontSize"
        [style.background]="prefsService.background"
        (moved)="movedTo($event)"
        (pointerup)="prefsService.save()"
        (keyup)="prefsService.save()"
        (keydown.home)="prefsService.resetPosition()"
        (dblclick)="prefsService.resetPosition()"
      >
        <button
          matIconButton
          grip
          class="vimo-small"
          aria-label="Move the captions"
          matTooltip="Drag to move · double-click to reset"
        >
          <ccs-icon name="drag_indicator" />
        </button>
        <div class="lines">
          @for (line of speakers; track line.peerId) {
            <p>
              @if (prefs.showNames) {
                <b class="cut" [style.color]="color(line.peerName)">{{ line.peerName }}</b>
              }
              <span class="message">
                <span dir="auto">{{ line.message }}</span>
              </span>
            </p>
          } @empty {
            <p>
              @if (prefs.showNames) {
                <b class="cut" [style.color]="color('Sample')">{{ roomClient.ME_me?.displayName }}</b>
              }
              <span class="message">Captions will appear here.</span>
            </p>
          }
        </div>
        <div class="buttons" (dblclick)="$event.stopPropagation()">
          <button matIconButton named="Caption settings" (click)="openSettings()">
            <ccs-icon name="settings" />
          </button>
          <button matIconButton named="Open full transcript" (click)="studio.open()">
            <ccs-icon name="article" />
          </button>
        </div>
      </section>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    section {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-2) var(--vimo-space-1) var(--vimo-space-2) var(--vimo-space-3);
      border-radius: var(--mat-sys-corner-medium);
      backdrop-filter: blur(10px);
      color: #fff;
      font-family: var(--vimo-font);
      font-weight: 500;
      line-height: 1.35;
    }
    [grip] {
      cursor: inherit;
      opacity: 0.6;
    }
    .buttons {
      display: flex;
      flex: none;
    }
    @media (max-width: 480px) {
      .buttons {
        flex-direction: column;
      }
    }
    button {
      color: #fff;
    }
    /* The transcript would open behind the film. */
    .overFilm .buttons > :last-child {
      display: none;
    }
    .lines {
      display: grid;
      flex: 1;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vimo-space-1);
      min-width: 0;
    }
    p {
      display: flex;
      gap: 0.5em;
    }
    b {
      flex: none;
      max-width: 40%;
      font-weight: 600;
    }
    /* The newest words of a long sentence stay in view. */
    .message {
      display: flex;
      flex-direction: column;
      justify-content: end;
      max-height: calc(var(--caption-lines, 4) * 1lh);
      overflow: hidden;
      overflow-wrap: anywhere;
    }
    /* Two speakers share the lines. */
    p:not(:only-child) .message {
      max-height: calc(var(--caption-lines, 4) / 2 * 1lh);
    }
  `,
})
export class LiveCaptionBarComponent implements AfterViewChecked {
  readonly roomClient = inject(RoomClient);
  readonly prefsService = inject(CaptionSettingsService);
  readonly dialog = inject(MatDialog);
  readonly studio = inject(TranscriptStudioService);
  /**
   * A template reaches only members of its component, so the imported function is held in a field.
   */
  readonly color = tintOf;
  @ViewChild("bar") bar?: ElementRef<HTMLElement>;
  /**
   * The preferences from which `#place` was computed. `place` compares them by identity.
   */
  #placed: CaptionPrefs | null = null;
  #place: Place | null = null;

  ngAfterViewChecked() {
    if (this.bar) liftOverFilm(this.bar.nativeElement, document.querySelector(".fillsScreen") !== null);
  }

  get prefs() {
    return this.prefsService.prefs;
  }

  /**
   * Slot 1 comes before slot 2, and an empty slot is left out. An empty list makes the template
   * show its sample line.
   */
  get speakers() {
    const { currentSpeaker1Data, currentSpeaker2Data } = this.roomClient;
    return [currentSpeaker1Data, currentSpeaker2Data].filter((line): line is LiveCaptionLine => line !== null);
  }

  /**
   * Finds the dialog by the id under which `openCaptionSettings` opens it. Material gives
   * undefined when no dialog with that id is open.
   */
  get settingsOpen() {
    return this.dialog.getDialogById(captionSettingsId) !== undefined;
  }

  /**
   * Captions must be turned on for me and not be shown in full elsewhere. Beyond that, either
   * somebody has a line or the settings are open. With no speaker and the settings open, the bar
   * therefore appears with the sample line, and the effect of a setting can be seen.
   */
  get show() {
    const { ME_me: me, ME_isViewCCFull } = this.roomClient;
    return !!me?.isCCDisplaying && !ME_isViewCCFull && (this.speakers.length > 0 || this.settingsOpen);
  }

  /**
   * Gives null as long as no position was chosen. Otherwise it returns the same object until the
   * preferences are replaced, since a fresh object at each check would count as a changed `putAt`
   * input. This relies on the settings service putting a new object in `prefs` for a change, not
   * altering the old one.
   */
  get place() {
    if (!this.prefsService.hasCustomPosition) return null;
    if (this.#placed !== this.prefs) {
      this.#placed = this.prefs;
      const { cx, bottom } = this.prefs;
      // The preferences keep the distance from the lower edge in pixels, the place counts from the
      // top as a share of the window. In a window 800 high, a `bottom` of 200 gives y = 1 - 0.25 =
      // 0.75. A `bottom` of 1000 would give -0.25 and is limited to 0, the upper edge. Without
      // values the bar is centred at the bottom: x 0.5, y 1.
      this.#place = { x: cx ?? 0.5, y: Math.max(0, 1 - (bottom ?? 0) / innerHeight) };
    }
    return this.#place;
  }

  /**
   * The reverse of the sum in `place`: y 0.75 in a window 800 high is stored as a `bottom` of 200.
   * Both must change together, or the bar would jump when it is dropped.
   */
  movedTo({ x, y }: Place) {
    this.prefsService.set({ cx: x, bottom: (1 - y) * innerHeight }, false);
  }

  /**
   * The promise resolves once the dialog is loaded and opened, not when it is closed.
   */
  openSettings() {
    return openCaptionSettings(this.dialog);
  }
}
