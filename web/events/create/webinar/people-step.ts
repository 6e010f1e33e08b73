/*
 * Provides the step where a host enters the webinar's people and sets what the audience may do. It
 * describes two cards and two switches for the template, while the lists themselves live in the
 * injected `WebinarPeople` and the settings in the event's form. A chosen file is handed to that
 * service, too.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatChipsModule } from "@angular/material/chips";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatProgressBar } from "@angular/material/progress-bar";
import { EventForm } from "../event-form.ts";
import { FieldError } from "../field-error.ts";
import { InvitationNotes } from "../invitation-notes.ts";
import { TwoOptionSwitch } from "../two-option-switch.ts";
import { sides, WebinarPeople } from "./webinar-people.ts";

/** Who presents, who watches, and whether the audience may ask and write. */
@Component({
  selector: "people-step",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FieldError,
    FormsModule,
    InvitationNotes,
    MatButton,
    MatChipsModule,
    MatFormFieldModule,
    MatIcon,
    MatInput,
    MatProgressBar,
    TwoOptionSwitch,
  ],
  templateUrl: "./people-step.html",
  styleUrl: "./people-step.css",
})
export class PeopleStep {
  readonly people = inject(WebinarPeople);
  readonly form = inject(EventForm);

  /**
   * `side` ties a card to its list. Each card has two hints, one for a list with room and one for
   * a full list.
   */
  readonly cards = [
    {
      name: "Presenters",
      side: sides.presenters,
      hint: "Type up to three emails and press Enter…",
      fullHint: "The stage is full — remove a presenter to add another",
    },
    {
      name: "Participants",
      side: sides.participants,
      hint: "Type email(s), separate by comma, press Enter…",
      fullHint: "Limit reached — remove a participant to add more",
    },
  ] as const;
  readonly participants = sides.participants;

  /**
   * `as const` keeps the field names literal, so they don't widen to plain strings.
   */
  readonly settings = [
    { field: "enableQuestionandAnswer", name: "Questions and answers" },
    { field: "enablePublicChat", name: "Public chat" },
  ] as const;

  /** Reads a file with addresses. The same one can be chosen again. */
  async takeFile(input: HTMLInputElement) {
    // No files, or an empty selection, leaves `file` undefined, and nothing is imported.
    const [file] = input.files ?? [];
    if (file) await this.people.importParticipantFile(file);
    // A browser reports a change only when the selection differs, so the old one is cleared once
    // the import is over.
    input.value = "";
  }
}
