/*
 * Draws the logo and a menu whose entries depend on who looks and where. Signed-in people get a
 * logo that leads to their start page, while others get one for public events and the entries to
 * sign up or log in. Most clicks end in one method that asks the router, but the start page and
 * webinars go through the landing helper. Signing up or in from an event first stores its address
 * for the return.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Router } from "@angular/router";
import { AppState } from "../core/app-state.ts";
import { desktopBridge } from "../core/bridge.ts";
import { AppEnvironment } from "../core/environment.ts";
import { Logo } from "../core/look/logo.ts";
import { goToLanding } from "../core/navigation/landing.ts";
import { NavigationLinksService } from "../core/navigation/navigation-links-service.ts";

/** Paths of events. Somebody who signs in there still wants to enter. */
const eventPaths = /^\/(home|joinevent|room)\b/;

/** The bar at the top of public pages. */
@Component({
  selector: "navbar",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Logo, MatButton, MatIcon, MatIconButton],
  host: { role: "navigation", "aria-label": "Vimo" },
  template: `
    @if (appState.CurrentUser) {
      <button type="button" class="logo" aria-label="Vimo: start page" (click)="home()"><app-logo /></button>
    } @else {
      <button type="button" class="logo" aria-label="Vimo: public events" (click)="vimoPastEvent()">
        <app-logo />
      </button>
    }
    <button
      matIconButton
      class="toggle"
      aria-label="Menu"
      aria-controls="navbar-entries"
      [attr.aria-expanded]="isOpen"
      (click)="isOpen = !isOpen"
    >
      <mat-icon>menu</mat-icon>
    </button>
    <ul id="navbar-entries" [class.open]="isOpen">
      @if (hasWebinars) {
        <li><button matButton (click)="webinars()">Webinars</button></li>
      }
      @if (!appState.CurrentUser) {
        <li><button matButton (click)="signup()">Sign up</button></li>
        <li><button matButton (click)="login()">Login</button></li>
      }
      @if (!navSer.isJoinEventAvailable && !isWaiting) {
        <li>
          <button matButton="filled" (click)="joinEvent()"><mat-icon>login</mat-icon>Join Event</button>
        </li>
      }
    </ul>
  `,
  styleUrl: "./navbar.css",
})
export class Navbar {
  readonly appState = inject(AppState);
  readonly navSer = inject(NavigationLinksService);
  /**
   * Has to stay above the field that reads its address, as fields are set in their order. That
   * address is read once, when the bar is made.
   */
  readonly #router = inject(Router);
  /** Whether the dashboard's button leads to the phone app, on phones. */
  @Input() mobileAppNavigationGate = false;
  readonly inDesktopShell = !!desktopBridge();
  /**
   * The desktop app doesn't get this entry, even where the environment has the page.
   */
  readonly hasWebinars = !this.inDesktopShell && AppEnvironment.hasWebinarsPage;
  /** Whether somebody waits for an event to start, so that no link leads away from it. */
  readonly isWaiting = this.#router.url.startsWith("/room/");
  isOpen = false;

  home() {
    goToLanding();
  }

  webinars() {
    goToLanding("/webinars");
  }

  signup() {
    // Comes before navigating, while the router still holds the event's address.
    this.#comeBack();
    this.navigate("/signup");
  }

  login() {
    this.#comeBack();
    this.navigate("/login");
  }

  joinEvent() {
    this.navigate("/joinevent");
  }

  /** Opens the list of what visitors may watch. */
  vimoPastEvent() {
    this.navigate("/skyopen");
  }

  navigate(path: string) {
    // With the gate set, "/dashboard" becomes "/downloadMobileApp" and the wanted path is stored;
    // other paths pass unchanged. The bar's own entries don't ask for the dashboard here, so this
    // serves callers from outside.
    const isForApp = this.mobileAppNavigationGate && path === "/dashboard";
    if (isForApp) this.appState.lastSerachValue = path;
    void this.#router.navigate([isForApp ? "/downloadMobileApp" : path]);
  }

  #comeBack() {
    // "/room/12" is stored whole, with any query. "/rooms" doesn't match, as the word must end
    // there, and then an earlier stored path stays.
    if (eventPaths.test(this.#router.url)) this.appState.pathAfterSignIn = this.#router.url;
  }
}
