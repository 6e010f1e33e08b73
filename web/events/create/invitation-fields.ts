import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { EventKind } from "../../../protocol/enumerations.ts";
import { VerifyEmail } from "../../account/profile/verify-email.ts";
import { EmailField } from "./email-field.ts";
import { AppState } from "../../core/app-state.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { EventInvitations } from "./event-invitations.ts";

/** The people to invite or, for a studio event, its actors. */
@Component({
  selector: "invitation-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EmailField, MatButton, VerifyEmail],
  templateUrl: "./invitation-fields.html",
  styles: `
    :host {
      display: grid;
      gap: 18px;
    }
    div {
      position: relative;
    }
    .more {
      position: absolute;
      top: -6px;
      right: 0;
      display: flex;
    }
    .more button {
      --mat-button-text-horizontal-padding: 8px;
      height: 24px;
      min-width: 0;
      font: var(--mat-sys-label-medium);
    }
  `,
})
export class InvitationFields {
  readonly invitations = inject(EventInvitations);
  readonly lists = this.invitations.emailInvValidation;
  readonly form = inject(EventForm).controls;
  readonly #draft = inject(EventDraft);
  readonly #appState = inject(AppState);

  #keepsMails = false;

  constructor() {
    inject(PageSettingsRemote)
      .getPageSettings()
      .then(({ keepsMails }) => (this.#keepsMails = keepsMails))
      .catch(() => {}); // then there is only no note
  }

  /** Whether somebody is invited by email where no mail server delivers it. */
  get isKeptHere() {
    const { toEmailArray, ccEmailArray, bccEmailArray, actorEmailArray } = this.lists;
    return (
      this.#keepsMails && [toEmailArray, ccEmailArray, bccEmailArray, actorEmailArray].some(({ length }) => length)
    );
  }

  get user() {
    return this.#appState.CurrentUser;
  }

  get isStudio() {
    return this.#draft.kind === EventKind.Studio;
  }
}
