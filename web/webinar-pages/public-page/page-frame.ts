/*
 * Draws a fixed bar and a fixed background around whatever a page puts inside it. Content marked
 * `in-bar` lands in the bar's third column and the rest goes into the main area, whose top padding
 * keeps it clear of the 64px bar. The logo button navigates by itself, while the back button only
 * reports the click to the page.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { Logo } from "../../core/look/logo.ts";
import { goToLanding } from "../../core/navigation/landing.ts";

/** The frame of pages for a webinar's visitors: the way back, the logo, the host's background. */
@Component({
  selector: "page-frame",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Logo, MatIcon],
  styles: `
    :host {
      display: block;
      isolation: isolate;
      min-height: 100%;
      padding: 96px 24px 40px;
    }

    /* iPhones would stretch a fixed background over the whole length of the page. */
    .ground {
      position: fixed;
      inset: 0 0 auto;
      z-index: -1;
      height: 100lvh;
    }
    header {
      position: fixed;
      inset: 0 0 auto;
      z-index: 5;
      display: grid;
      grid-template-columns: 1fr auto 1fr;
      align-items: center;
      height: 64px;
      padding: 0 16px;
      background: rgb(0 0 0 / 0.85);
      backdrop-filter: blur(12px);
      color: #fff;
    }
    button,
    ::ng-deep [in-bar] {
      display: flex;
      align-items: center;
      gap: 8px;
      min-height: 44px;
      padding: 0 12px;
      border: 0;
      background: none;
      color: inherit;
      font: var(--mat-sys-label-large);
      cursor: pointer;
    }
    .btn-back {
      grid-column: 1;
      justify-self: start;
    }
    .home {
      grid-column: 2;
    }
    ::ng-deep [in-bar] {
      grid-column: 3;
      justify-self: end;
    }
    @media (max-width: 768px) {
      :host {
        padding: 76px 12px 24px;
      }
    }
  `,
  template: `
    <div class="ground" [style.background]="background"></div>
    <header>
      @if (canGoBack) {
        <button class="btn-back" (click)="back.emit()"><mat-icon>arrow_back</mat-icon>Go Back</button>
      }
      <button class="home" aria-label="Vimo: start page" (click)="goToLanding()"><app-logo /></button>
      <ng-content select="[in-bar]" />
    </header>
    <main><ng-content /></main>
  `,
})
export class PageFrame {
  /**
   * Templates reach only members of their class, so the imported function is repeated here.
   */
  readonly goToLanding = goToLanding;
  /**
   * Without the button the logo stays centred, as it is tied to the second grid column.
   */
  @Input() canGoBack = true;
  /**
   * Takes a full CSS background value, a colour as well as an image with its position and size.
   */
  @Input() background = "";
  /**
   * The page that uses the frame decides where back leads.
   */
  @Output() readonly back = new EventEmitter<void>();
}
