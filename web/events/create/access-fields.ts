/*
 * Holds what the template needs for the fields of an event's link, ID and passcode: labels, length
 * limits, error states and guards on the input. The values live in EventForm, the messages in
 * EventAccess and the kind of event in EventDraft, so this class keeps no state of its own that
 * changes.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { ReactiveFormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatTooltip } from "@angular/material/tooltip";
import { EventKind } from "../../../protocol/enumerations.ts";
import { Named } from "../../core/look/named.ts";
import { HereOnly } from "../../core/navigation/here-only.ts";
import { errorWhile } from "./error-while.ts";
import { EventAccess } from "./event-access.ts";
import { idLength, passcodeLength } from "./event-access-rules.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";

/** The event's link, ID and passcode. */
@Component({
  selector: "access-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    HereOnly,
    MatCheckbox,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatTooltip,
    Named,
    ReactiveFormsModule,
  ],
  templateUrl: "./access-fields.html",
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 18px 12px;
    }
    .wide {
      grid-column: span 2;
    }
    here-only {
      margin-top: -12px;
    }
    mat-checkbox {
      margin-top: -8px;
    }
    .unused {
      --mat-form-field-outlined-input-text-color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class AccessFields {
  readonly access = inject(EventAccess);
  readonly form = inject(EventForm);
  readonly #draft = inject(EventDraft);

  readonly idLength = idLength;
  readonly passcodeLength = passcodeLength;
  readonly idRule =
    "✔ Allowed maximum 15 characters include a numbers and letters\n✘ Not allowed space and special character";
  /**
   * Passed as functions, so that the message is read when the error is asked for and not while
   * this class is built. A message that isn't empty counts as an error.
   */
  readonly idErrors = errorWhile(() => !!this.access._customEventIdError);
  readonly passcodeErrors = errorWhile(() => !!this.access._customEventPassError);

  get isConference() {
    return this.#draft.kind === EventKind.Conference;
  }

  get names() {
    // Worked out at each read, so the labels follow the draft's kind. A conference differs in its
    // link only: its ID is still called "Event ID".
    if (this.#draft.kind === EventKind.Webinar) return { link: "Webinar Link", id: "Webinar ID" };
    return { link: this.isConference ? "Conference Link" : "Event Link", id: "Event ID" };
  }

  /**
   * Cancels whatever event it gets without looking at the key, so the caller must call it for
   * spaces only.
   */
  RestrictSpace(event: Event) {
    event.preventDefault();
  }

  /** Refuses text with spaces, which can't be an ID. */
  preventcopypaste(event: ClipboardEvent) {
    const text = event.clipboardData?.getData("text/plain") ?? "";
    // The paste is refused whole, not stripped: "ab 12" inserts nothing, "ab12" goes through. A
    // clipboard without plain text, such as a picture, is refused too.
    if (!text || /\s/.test(text)) event.preventDefault();
  }
}
