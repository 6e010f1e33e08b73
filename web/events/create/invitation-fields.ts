/*
 * Gives the invitation part of the event form its data: the address lists, the form's controls and
 * what depends on the draft's kind. It keeps no state of its own; the lists belong to the service
 * behind `EventInvitations`, so changes made there show here.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { EventKind } from "../../../protocol/enumerations.ts";
import { EmailField } from "./email-field.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { EventInvitations } from "./event-invitations.ts";
import { InvitationNotes } from "./invitation-notes.ts";

/** The people to invite or, for a studio event, its actors. */
@Component({
  selector: "invitation-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EmailField, InvitationNotes, MatButton],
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
  /**
   * Initialised from the field above, so their order matters. This holds the service and not its
   * arrays, because `fill`, `addCc` and `addBcc` replace arrays with new ones.
   */
  readonly lists = this.invitations.emailInvValidation;
  readonly form = inject(EventForm).controls;
  readonly #draft = inject(EventDraft);

  get isAnyoneInvited() {
    const { toEmailArray, ccEmailArray, bccEmailArray, actorEmailArray } = this.lists;
    // A length of 0 counts as false. Malformed addresses count as well, since only the number of
    // chips matters.
    return [toEmailArray, ccEmailArray, bccEmailArray, actorEmailArray].some(({ length }) => length);
  }

  get isStudio() {
    return this.#draft.kind === EventKind.Studio;
  }
}
