/*
 * Backs the fields for a party's kind, its link and its broadcaster's address. The values live in
 * the shared form, and the getters work out from them and from the draft what to show and which
 * error applies. Nothing is stored here, so each reading follows the latest input.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { ReactiveFormsModule } from "@angular/forms";
import { MatCheckbox } from "@angular/material/checkbox";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { MatSelectModule } from "@angular/material/select";
import { EventKind } from "../../../protocol/enumerations.ts";
import { linkTypes, partyKinds } from "../../../protocol/party-kinds.ts";
import { errorWhile } from "./error-while.ts";
import { EventDetails } from "./event-details.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";

/** What a watch party shows, and who broadcasts it. A studio event has a broadcaster, too. */
@Component({
  selector: "watch-party-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatCheckbox, MatFormFieldModule, MatInput, MatSelectModule, ReactiveFormsModule],
  templateUrl: "./watch-party-fields.html",
  styles: `
    :host {
      display: grid;
      gap: 18px;
    }
    .kind {
      padding-block: 6px;
    }
    .kind .muted {
      display: block;
      font: var(--mat-sys-body-small);
      white-space: normal;
    }
    .boxes {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 8px;
    }
  `,
})
export class WatchPartyFields {
  readonly details = inject(EventDetails);
  readonly form = inject(EventForm);
  readonly #draft = inject(EventDraft);
  /**
   * Stands below `form`, as fields are set in order and this one reads it.
   */
  readonly #email = this.form.controls.broadcasterEmailId;

  readonly linkTypes = linkTypes;
  readonly partyKinds = partyKinds;
  readonly typeErrors = errorWhile(() => !!this.details.partyLinkTypeError);
  readonly linkErrors = errorWhile(() => !!this.details.partyLinkError);
  readonly emailErrors = errorWhile(() => !!this.emailError);

  /**
   * Null while no kind is chosen, which also keeps an empty value from being looked up.
   */
  get chosen() {
    const { value: linkType } = this.form.controls.linkType;
    return linkType ? partyKinds[linkType] : null;
  }

  get isWatchParty() {
    return this.#draft.kind === EventKind.WatchParty;
  }
  /**
   * True as well before a kind is chosen: `chosen?.link` is then undefined, not null. Only a kind
   * whose link is null hides it.
   */
  get hasLink() {
    return this.isWatchParty && this.chosen?.link !== null;
  }

  /**
   * A malformed address is reported once the field was left or the form submitted; any other
   * failure waits for the submit. So "ann@" can show its error early, while a field merely passed
   * through stays quiet.
   */
  get emailError() {
    const { submitted } = this.#draft;
    if (this.#email.hasError("email")) return this.#email.touched || submitted ? "Enter a full email address." : "";
    return submitted && this.#email.invalid ? "Email address is required." : "";
  }
}
