/*
 * Tells the host when invitations won't arrive as emails, for either of two reasons. The user's
 * unverified address is read from the app state, while the lack of a mail server comes from the
 * page settings, requested once on creation.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { VerifyEmail } from "../../account/profile/verify-email.ts";
import { AppState } from "../../core/app-state.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";

/** What keeps invitations from reaching people by email, beside those whom a host invites. */
@Component({
  selector: "invitation-notes",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [VerifyEmail],
  styles: ":host(:empty) { display: none; }",
  template: `
    @if (appState.CurrentUser?.isEmailVerify === false) {
      <p class="muted">
        Invitations are sent once you have verified {{ appState.CurrentUser?.email }} in your profile. <verify-email />
      </p>
    }
    @if (keepsMails && isAnyoneInvited) {
      <p class="muted" role="status">
        No mail server is set up: people find their invitations in their Vimo account. Send them the link, too.
      </p>
    }
  `,
})
export class InvitationNotes {
  /**
   * The template compares `isEmailVerify` with false strictly, so there is no note without a user
   * or while the value is undefined.
   */
  readonly appState = inject(AppState);
  @Input({ required: true }) isAnyoneInvited = false;
  /**
   * Stays false until the settings arrive, so the note can appear late but not by mistake
   * beforehand.
   */
  keepsMails = false;

  constructor() {
    inject(PageSettingsRemote)
      .getPageSettings()
      .then(({ keepsMails }) => (this.keepsMails = keepsMails))
      .catch(() => {}); // then there is only no note
  }
}
