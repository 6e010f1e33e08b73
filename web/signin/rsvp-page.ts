/*
 * Lets people ask for an invitation to an event whose number comes from outside, as an input. The
 * template draws one text field for each entry of `fields` and writes what is typed into `person`.
 * On submit, `ask` sends all of `person` with the event's number, and success replaces the form
 * with a confirmation.
 */
import { ChangeDetectionStrategy, Component, inject, input } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { Logo } from "../core/look/logo.ts";
import { EventRemote } from "../core/rest/event-remote.ts";
import { FormAttempt } from "./form-attempt.ts";

/** Where people ask the host of a private event to let them come. */
@Component({
  selector: "rsvp-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, Logo, MatButton, MatFormField, MatIcon, MatInput, MatLabel],
  styleUrl: "./sign-in.css",
  template: `
    <form class="card" (ngSubmit)="ask()">
      <app-logo />
      @if (isSent) {
        <h1>Your request is with the host</h1>
        <p role="status">When they take it, the link comes to {{ person.email }}.</p>
      } @else {
        <h1>Ask to join</h1>
        @for (field of fields; track field.name) {
          <mat-form-field>
            <mat-label>{{ field.label }}</mat-label>
            <input
              matInput
              maxlength="100"
              [type]="field.name === 'email' ? 'email' : 'text'"
              [name]="field.name"
              [autocomplete]="field.autocomplete"
              [required]="field.isRequired"
              [(ngModel)]="person[field.name]"
            />
          </mat-form-field>
        }
        @if (attempt.refusal) {
          <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ attempt.refusal }}</p>
        }
        <button
          matButton="filled"
          class="vimo-large"
          [disabled]="attempt.busy || !person.firstName.trim() || !person.email"
          [attr.aria-busy]="attempt.busy"
        >
          Send request
        </button>
      }
    </form>
  `,
})
export class RsvpPage {
  readonly #eventRemote = inject(EventRemote);
  /**
   * An input signal without a first value: reading it before Angular has set it throws, so it is
   * read only in `ask`.
   */
  readonly eventNumber = input.required<string>();
  /**
   * The keys must match the names in `fields`, by which the template binds them, and they are also
   * the names sent in the request. Fields left empty go as "".
   */
  readonly person = { firstName: "", lastName: "", email: "", companyName: "", region: "" };
  /**
   * `as const` keeps each name a literal type, so that `person[field.name]` is known to exist.
   * `isRequired` only marks the input; the button has its own test for the first name and email,
   * and a first name of spaces alone keeps it off.
   */
  readonly fields = [
    { name: "firstName", label: "First name", autocomplete: "given-name", isRequired: true },
    { name: "lastName", label: "Last name", autocomplete: "family-name", isRequired: false },
    { name: "email", label: "Email", autocomplete: "email", isRequired: true },
    { name: "companyName", label: "Company", autocomplete: "organization", isRequired: false },
    { name: "region", label: "Region", autocomplete: "country-name", isRequired: false },
  ] as const;
  readonly attempt = new FormAttempt();
  /**
   * Nothing here sets it back, so another request needs the page anew.
   */
  isSent = false;

  async ask() {
    await this.attempt.send(async () => {
      await this.#eventRemote.askForInvitation({ eventNumber: this.eventNumber(), ...this.person });
      // Comes after the await, so a refused request skips it and the form stays with everything
      // typed.
      this.isSent = true;
    });
  }
}
