/*
 * Draws the account button and its menu, and starts what the entries lead to. The constructor asks
 * for the picture and the page's settings without waiting, so the menu can be used at once and may
 * gain entries when the settings come. The password, settings and support dialogs are fetched as
 * separate modules on demand and opened through openOnce. Signing out has a fixed order:
 * permission first, then the call to the platform, then the local account, then the landing page.
 */
import { ChangeDetectionStrategy, Component, inject, Injector } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import { RouterLink } from "@angular/router";
import { openProfile } from "../../account/profile/open-profile.ts";
import { ProfilePicture } from "../../account/profile/profile-picture.ts";
import { AppState } from "../../core/app-state.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { maySignOut } from "../../core/navigation/in-event.ts";
import { goToLanding } from "../../core/navigation/landing.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { AppUpdatesService } from "../../core/updates/app-updates-service.ts";

/** The signed-in user, and what they can do with their account. */
@Component({
  selector: "account-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatDivider, MatIcon, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip, RouterLink],
  template: `
    <button type="button" class="me" [matMenuTriggerFor]="menu" [attr.aria-label]="'Account of ' + fullName">
      @if (picture.image) {
        <span class="avatar" aria-hidden="true"><img [src]="picture.image" alt="" /></span>
      } @else {
        <app-avatar [name]="fullName" [knownAs]="appState.CurrentUser?.firstName ?? ''" />
      }
      <b class="cut grow">{{ fullName }}</b>
      <mat-icon>keyboard_arrow_down</mat-icon>
    </button>
    <mat-menu #menu>
      <button mat-menu-item (click)="openEditProfileDialog()"><mat-icon>person</mat-icon>Edit Profile</button>
      <button mat-menu-item (click)="openChangePasswordDialog()"><mat-icon>password</mat-icon>Change Password</button>
      <button mat-menu-item (click)="openGeneralSettingsDialog()"><mat-icon>settings</mat-icon>General settings</button>
      @if (keepsMails) {
        <a mat-menu-item routerLink="/outbox"><mat-icon>mail</mat-icon>Emails</a>
      }
      <a mat-menu-item routerLink="/pdf/faq"><mat-icon>help</mat-icon>FAQs</a>
      @if (supportContact) {
        <button mat-menu-item (click)="helpAndSupport(supportContact)">
          <mat-icon>contact_support</mat-icon>Help & Support
        </button>
      }
      <!-- eslint-disable-next-line texts/words -->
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
  readonly picture = inject(ProfilePicture);
  readonly #dialog = inject(MatDialog);
  /**
   * Handed to maySignOut, which is called on a click, when inject can no longer be used.
   */
  readonly #injector = inject(Injector);
  readonly #userRemote = inject(UserRemote);
  /** The address that answers questions; null without one. */
  supportContact: string | null = null;
  /** Whether mails wait on the platform's own page. */
  keepsMails = false;

  constructor() {
    // Until there is an image, or if none comes, the template draws an avatar from the name.
    void this.picture.load();
    // Asked for here, as inject works during construction but not in a later callback. One answer
    // sets both fields by their names; until then they are null and false, which hides the entries
    // for emails and support.
    inject(PageSettingsRemote)
      .getPageSettings()
      .then(
        ({ supportContact, keepsMails }) => Object.assign(this, { supportContact, keepsMails }),
        () => null, // without an answer, the menu doesn't show these entries
      );
  }

  /**
   * The trim drops the space that an empty first or last name leaves, as in "Ann ".
   */
  get fullName() {
    const user = this.appState.CurrentUser;
    return user ? `${user.firstName} ${user.lastName}`.trim() : "";
  }

  openEditProfileDialog = () => openProfile(this.#dialog);

  async openChangePasswordDialog() {
    // The dialog's module is fetched on the first press, so that the dashboard starts without it.
    // Later presses get the module that is already loaded.
    const { ChangePasswordDialog } = await import("../../account/profile/change-password-dialog.ts");
    openOnce(this.#dialog, ChangePasswordDialog, { id: "change-password", width: "450px" });
  }

  async openGeneralSettingsDialog() {
    const { GeneralSettingsDialog } = await import("../../account/settings/general-settings-dialog.ts");
    // With autoFocus set to dialog, the focus goes to the dialog itself instead of the first
    // control in it.
    openOnce(this.#dialog, GeneralSettingsDialog, {
      id: "general-settings",
      width: "480px",
      autoFocus: "dialog",
    });
  }

  /**
   * The template only calls this within its test for supportContact, so data is neither null nor
   * empty there. It reaches the ticket as the dialog's data.
   */
  async helpAndSupport(data: string) {
    const { SupportTicket } = await import("../../public/support/support-ticket.ts");
    openOnce(this.#dialog, SupportTicket, { id: "support", width: "980px", data });
  }

  /** Signs out. The platform needs the token for that, so it goes last. */
  async logoutFromDashboard() {
    if (!(await maySignOut(this.#injector))) return;
    // Nothing here waits for the platform's answer, so a slow one doesn't keep the user on the
    // dashboard.
    this.#userRemote.logout();
    this.appState.leaveAccount();
    goToLanding();
  }
}
