/*
 * Backs a public page that shows the tabs of events and offers the apps. The apps' addresses come
 * from the page settings, which load after the page has opened. While the page exists, it keeps a
 * flag raised in the shared NavigationLinksService.
 */
import { ChangeDetectionStrategy, Component, inject, type OnDestroy, type OnInit } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RouterLink } from "@angular/router";
import type { Delivery } from "../../../protocol/page-settings.ts";
import { Logo } from "../../core/look/logo.ts";
import { Named } from "../../core/look/named.ts";
import { NavigationLinksService } from "../../core/navigation/navigation-links-service.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { Navbar } from "../../public/navbar.ts";
import { PublicEventsTabsComponent } from "./public-events-tabs.ts";

/** What anybody may watch, and where to get the apps. */
@Component({
  selector: "home-past-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Logo, MatButton, MatIcon, MatIconButton, Named, Navbar, PublicEventsTabsComponent, RouterLink],
  templateUrl: "./home-past-events.html",
  styleUrl: "./home-past-events.css",
})
export class HomePastEvents implements OnInit, OnDestroy {
  readonly #settings = inject(PageSettingsRemote);
  readonly navSer = inject(NavigationLinksService);
  /** The apps' addresses. Without one, an app isn't offered. */
  delivery: Delivery | null = null;
  readonly phoneApps = [
    { name: "Mobile App", icon: "mobile" },
    { name: "Tablet App", icon: "tablet" },
  ];

  async ngOnInit() {
    this.navSer.isVimoPastEventAvailable = true;
    // A failed request counts as settings without addresses: delivery stays null and the page goes
    // on without the apps.
    this.delivery = (await this.#settings.getPageSettings().catch(() => null))?.delivery ?? null;
  }

  get hasPhoneApps() {
    // One store's address is enough, and an empty one counts as none.
    return !!(this.delivery?.iosStoreUrl || this.delivery?.androidStoreUrl);
  }

  /**
   * Gives the host name alone, without scheme, port or path. URL throws on text that isn't a full
   * address, so callers must not pass an empty or relative one.
   */
  domainOf = (site: string) => new URL(site).hostname;

  ngOnDestroy() {
    // The service outlives the page, so the flag would otherwise stay raised on the next one.
    this.navSer.isVimoPastEventAvailable = false;
  }

  downloadPCApp() {
    location.href = this.delivery?.desktopInstallerUrl ?? "";
  }
}
