/*
 * Shown for addresses that lead nowhere, with one link onwards. Its label follows from its target:
 * /login reads "Sign in", and every other landing path reads "Go to my events".
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RouterLink } from "@angular/router";
import { getDefaultLandingPath } from "../navigation/landing.ts";

@Component({
  selector: "unknown-address",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, RouterLink],
  styleUrl: "./notice-page.css",
  template: `
    <main class="empty">
      <span class="art"><mat-icon>link_off</mat-icon></span>
      <b>There is no page at this address</b>
      <p class="muted">Check the link, or ask who sent it for a new one.</p>
      <a matButton="filled" [routerLink]="landingPath">{{
        landingPath === "/login" ? "Sign in" : "Go to my events"
      }}</a>
    </main>
  `,
})
export class UnknownAddress {
  /**
   * Worked out once, when the page is created; a later sign-in doesn't change the link while the
   * page stays open.
   */
  readonly landingPath = getDefaultLandingPath();
}
