/*
 * Shows a settings button and, above it, a pane with one page at a time: the main page, the speeds
 * or the zoom factors. The field page decides what is drawn, and null means closed. The menu
 * changes neither speed nor zoom itself: it emits the chosen value, and its parent hands the new
 * one back through the inputs, which moves the check mark.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { Named } from "../../core/look/named.ts";

type MenuPage = "main" | "speed" | "zoom";

/**
 * The check mark needs an exact match, so a speed that isn't listed here, such as 1.1, shows on
 * the main page but is checked nowhere. The values must differ, as the template tracks the buttons
 * by them.
 */
const speeds = [0.25, 0.5, 0.75, 1, 1.25, 1.5, 1.75, 2];

/** The player's settings, each on its own page. They hold for this viewer only. */
@Component({
  selector: "player-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  host: { "(document:click)": "closeOutside($event)" },
  template: `
    <button
      matIconButton
      named="Playback speed and zoom"
      [attr.aria-expanded]="page !== null"
      (click)="page = page ? null : 'main'"
    >
      <mat-icon>settings</mat-icon>
    </button>
    @if (page === "main") {
      <div class="pane" role="group" aria-label="Settings of the player">
        <button (click)="close()"><mat-icon>close</mat-icon>Close</button>
        @if (speed !== null) {
          <button (click)="turnTo('speed')">
            <mat-icon>speed</mat-icon>Playback speed ({{ speed }}x)<mat-icon class="on">chevron_right</mat-icon>
          </button>
        }
        <button (click)="turnTo('zoom')">
          <mat-icon>zoom_in</mat-icon>Zoom ({{ zoom }}x)<mat-icon class="on">chevron_right</mat-icon>
        </button>
      </div>
    } @else if (choice) {
      <div class="pane" role="group" [attr.aria-label]="choice.title">
        <button (click)="turnTo('main')"><mat-icon>arrow_back</mat-icon>{{ choice.title }}</button>
        @for (value of choice.values; track value) {
          <button [attr.aria-pressed]="value === choice.current" (click)="choice.change.emit(value)">
            <mat-icon>{{ value === choice.current ? "check" : "" }}</mat-icon>{{ value }}x
          </button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      position: relative;
    }
    .pane {
      position: absolute;
      right: 0;
      bottom: calc(100% + 8px);
      display: grid;
      width: max-content;
      min-width: 180px;
      max-height: min(380px, 60cqh);
      padding: var(--vimo-space-1);
      overflow-y: auto;
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface);
      box-shadow: var(--mat-sys-level3);
    }
    .pane button {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      min-height: 36px;
      padding: 0 var(--vimo-space-3) 0 var(--vimo-space-2);
      border: 0;
      border-radius: var(--mat-sys-corner-small);
      background: none;
      color: var(--mat-sys-on-surface);
      font: var(--mat-sys-body-medium);
      cursor: pointer;
    }
    .pane button:hover {
      background: var(--mat-sys-surface-container-high);
    }
    .on {
      margin-left: auto;
    }
  `,
})
export class PlayerMenu {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #focus = fieldFocus();
  page: MenuPage | null = null;
  /** The speed, or null if there is none to choose. */
  @Input({ required: true }) speed: number | null = 1;
  @Input({ required: true }) zoom = 1;
  /**
   * Like the speeds, these must be distinct and contain the current zoom for it to be checked.
   */
  @Input({ required: true }) factors: readonly number[] = [];
  @Output() readonly speedChange = new EventEmitter<number>();
  @Output() readonly zoomChange = new EventEmitter<number>();

  /**
   * Lets one template block serve both lists. With page at "speed" and speed at 1.5, the button
   * 1.5x is checked; a press on 2x emits 2 through speedChange and leaves the page open. For the
   * main page and the closed menu the result is null, so the block draws nothing.
   */
  get choice() {
    if (this.page === "speed")
      return { title: "Playback speed", values: speeds, current: this.speed, change: this.speedChange };
    if (this.page === "zoom")
      return { title: "Zoom", values: this.factors, current: this.zoom, change: this.zoomChange };
    return null;
  }

  /** Opens a page of the menu and gives it the focus, as the button that was pressed is gone. */
  turnTo(page: MenuPage) {
    this.page = page;
    // Every page has its buttons in a .pane, so one selector fits them all. The first is Close on
    // the main page and the way back on the others.
    this.#focus(".pane button");
  }

  close() {
    // The settings button is the first in the template and outlasts the pane, so it can take the
    // focus. If the focus is elsewhere already, as after a click on another field, it stays there.
    if (this.page && this.#element.contains(document.activeElement)) this.#focus("button");
    this.page = null;
  }

  /**
   * Hears every click that reaches the document. One on the settings button counts as inside, as
   * the host element contains it; otherwise this would work against the button's own toggle.
   */
  closeOutside({ target }: Event) {
    // The button that was pressed may be gone from the menu already.
    if (this.page && target instanceof Node && target.isConnected && !this.#element.contains(target)) this.close();
  }
}
