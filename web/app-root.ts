/*
 * Starts the session and lets the router open the first page only once that has succeeded. Around
 * the router's outlet it shows notices: an insecure address, a platform out of reach, updates, and
 * the offer to open the app. The constructor sets up what watches navigation and then calls
 * `start`, which runs again on a retry or when the network returns.
 */
import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  HostListener,
  inject,
} from "@angular/core";
import { NavigationEnd, NavigationStart, Router, RouterOutlet } from "@angular/router";
import { AppClosing } from "./core/app-closing.ts";
import { AppState } from "./core/app-state.ts";
import { desktopBridge } from "./core/bridge.ts";
import { Drawing } from "./core/drawing.ts";
import { AppWindows } from "./core/navigation/app-windows.ts";
import { learnPublicUrl, registerNavigator } from "./core/navigation/landing.ts";
import { SignedOutElsewhere } from "./core/navigation/signed-out-elsewhere.ts";
import { isRoomWindow, ROOM_WINDOW_PATHS } from "./core/navigation/window-role.ts";
import { InsecureAddress } from "./core/pages/insecure-address.ts";
import { OpenInApp } from "./core/pages/open-in-app.ts";
import { PlatformUnreachable } from "./core/pages/unreachable.ts";
import { PageSettingsRemote } from "./core/rest/page-settings-remote.ts";
import { SessionStart } from "./core/session-start.ts";
import { UpdateBanner } from "./core/updates/update-banner.ts";

@Component({
  selector: "app-root",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InsecureAddress, OpenInApp, PlatformUnreachable, RouterOutlet, UpdateBanner],
  template: `
    <router-outlet />
    @if (!isSecure) {
      @defer (on immediate) {
        <insecure-address />
      }
    }
    @if (isUnreachable) {
      <platform-unreachable [busy]="isStarting" (retry)="start()" />
    }
    @defer (when showsUpdates) {
      <update-banner />
    }
    @if (appState.isPromptForApp) {
      @defer (on immediate) {
        <open-in-app />
      }
    }
  `,
})
export class AppRoot implements DoCheck, AfterViewChecked {
  readonly appState = inject(AppState);
  readonly #session = inject(SessionStart);
  readonly #settings = inject(PageSettingsRemote);
  readonly #router = inject(Router);
  readonly #drawing = inject(Drawing);
  /**
   * False on plain `http` other than the local machine. Then `start` is not called, no page opens
   * and the notice stands alone.
   */
  readonly isSecure = isSecureContext;
  readonly showsUpdates = !!desktopBridge() && !isRoomWindow();
  isStarting = false;
  isUnreachable = false;

  constructor() {
    // Gives code outside the components a way to the router and the user. `isSignedIn` is a
    // function, so it answers for the moment of the call.
    registerNavigator({
      isSignedIn: () => !!this.appState.CurrentUser,
      navigate: (path) => void this.#router.navigateByUrl(path),
    });
    this.#router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) sessionStorage.removeItem("timesLoadedAgain"); // set by `index.html`
    });
    // Injected only to be created; nobody here uses the instance. The two below are needed in the
    // desktop app alone.
    inject(SignedOutElsewhere);
    if (desktopBridge()) {
      inject(AppClosing);
      inject(AppWindows);
    }
    if (isRoomWindow())
      this.#router.events.subscribe((event) => {
        // Looks at the address after redirects, so a path that leads back into the room doesn't
        // close the window.
        if (event instanceof NavigationEnd && !ROOM_WINDOW_PATHS.test(event.urlAfterRedirects))
          void desktopBridge()
            ?.closeRoomWindow()
            .catch(() => false);
      });
    // Other sites may frame this one page. All others load anew, as their own policy keeps them out of frames.
    if (window !== parent)
      this.#router.events.subscribe((event) => {
        // `/pollforwebsite`, `/pollforwebsite/3` and `/pollforwebsite?a=1` pass, but
        // `/pollforwebsites` does not: the lookahead wants a slash, a question mark or the end.
        if (event instanceof NavigationStart && !/^\/pollforwebsite(?=[/?]|$)/.test(event.url))
          location.replace(event.url);
      });
    // The subscriptions above are in place by now, so they see the first navigation too.
    if (this.isSecure) void this.start();
  }

  /**
   * Angular calls this before it checks the view and `ngAfterViewChecked` after it, so the two
   * enclose each round of checks from the root.
   */
  ngDoCheck() {
    this.#drawing.begins();
  }

  ngAfterViewChecked() {
    this.#drawing.ends();
  }

  /** Shows the first page once it is known who the user is. */
  async start() {
    this.isStarting = true;
    // Begins before the session does and is awaited after it, so that the two requests don't wait
    // for each other.
    const learning = learnPublicUrl(() => this.#settings.getPageSettings());
    const isKnown = await this.#session.start();
    await learning;
    this.isStarting = false;
    this.isUnreachable = !isKnown;
    if (isKnown) this.#router.initialNavigation();
  }

  /**
   * `isUnreachable` stays true during a retry, so `isStarting` is what keeps a second start from
   * running beside the first.
   */
  @HostListener("window:online")
  protected goOn() {
    if (this.isUnreachable && !this.isStarting) void this.start();
  }
}
