import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { RouterLink } from "@angular/router";
import { AppState } from "../../core/app-state.ts";
import { nameInitial } from "../../core/look/name-initial.ts";
import { goToLanding } from "../../core/navigation/landing.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { AppUpdatesService } from "../../core/updates/app-updates-service.ts";

/** Who is signed in, and what they can do with their account. */
@Component({
  selector: "account-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDivider, MatIcon, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip, RouterLink],
  template: `
    <button type="button" class="me" [matMenuTriggerFor]="menu" [attr.aria-label]="'Account of ' + fullName">
      <span class="avatar" aria-hidden="true">{{ initials }}</span>
      <b class="cut grow">{{ fullName }}</b>
      <mat-icon>keyboard_arrow_down</mat-icon>
    </button>
    <mat-menu #menu>
      <button mat-menu-item (click)="logoutFromDashboard()"><mat-icon>logout</mat-icon>Log Out</button>
      @if (appState.APP_VERSION) {
        <button
          mat-menu-item
          matTooltip="Check for updates"
          matTooltipPosition="after"
          (click)="appUpdates.checkForUpdatesNow()"
        >
          <mat-icon>info</mat-icon>Version {{ appState.APP_VERSION }}
        </button>
      }
      <mat-divider />
      <a mat-menu-item class="vimo-danger" routerLink="/delete-account"><mat-icon>delete</mat-icon>Delete Account</a>
    </mat-menu>
  `,
  styleUrl: "./account-menu.css",
})
export class AccountMenu {
  readonly appState = inject(AppState);
  readonly appUpdates = inject(AppUpdatesService);
  readonly #userRemote = inject(UserRemote);

  get fullName() {
    const user = this.appState.CurrentUser;
    return user ? `${user.firstName} ${user.lastName}`.trim() : "";
  }

  get initials() {
    const user = this.appState.CurrentUser;
    return (nameInitial(user?.firstName) + nameInitial(user?.lastName)).toLocaleUpperCase();
  }

  /** The platform forgets the session with the token that is still here. */
  async logoutFromDashboard() {
    await this.#userRemote.logout().catch(() => undefined);
    this.appState.signout();
    goToLanding();
  }
}
