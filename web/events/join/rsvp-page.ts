/*
 * Sends a request for an invitation to an event whose number comes in as an input. On opening, the
 * page looks the event up to show its name, host and start above the form. The form's inputs write
 * into person, and ShortForm is given ask as the work to do. The two flags choose what is on
 * screen: isSent comes first, then hasEnded, and the form shows while both are false.
 */
import { ChangeDetectionStrategy, Component, inject, input, type OnInit } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { formatInstant } from "../../core/dates/format.ts";
import { AddressRule } from "../../core/look/address-rule.ts";
import { MailLink } from "../../core/pages/mail-link.ts";
import { ShortForm } from "../../core/pages/short-form.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { codeOf } from "../../core/rest/remote.ts";

/** The page on which people ask the host of a private event to let them come. */
@Component({
  selector: "rsvp-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AddressRule, FormsModule, MailLink, MatFormField, MatIcon, MatInput, MatLabel, ShortForm],
  styleUrl: "../../core/pages/notice-page.css",
  template: `
    @if (isSent) {
      <div class="empty" role="status">
        <span class="art"><mat-icon>mark_email_read</mat-icon></span>
        <b>Your request was sent to the host</b>
        <p class="muted">If the host accepts, they will send the link to {{ person.email }}. <mail-link /></p>
      </div>
    } @else if (hasEnded) {
      <div class="empty" role="status">
        <span class="art"><mat-icon>event_busy</mat-icon></span>
        <b>This event has ended</b>
      </div>
    } @else {
      <short-form heading="Ask to join" button="Send request" [work]="ask">
        @if (event; as event) {
          <p>
            <b>{{ event.eventName }}</b>
            @if (event.hostName) {
              by {{ event.hostName }}
            }
            @if (event.startTime) {
              <br /><span class="muted">{{ formatInstant(event.startTime, "EEEE, MMMM d, h:mm a") }}</span>
            }
          </p>
        }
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
              [address]="field.name === 'email'"
              [(ngModel)]="person[field.name]"
            />
          </mat-form-field>
        }
      </short-form>
    }
  `,
})
export class RsvpPage implements OnInit {
  readonly #eventRemote = inject(EventRemote);
  readonly eventNumber = input.required<string>();
  /**
   * Holds what is typed, and is sent as it stands, so an optional field left blank goes out as an
   * empty string.
   */
  readonly person = { firstName: "", lastName: "", email: "", companyName: "", region: "" };
  /**
   * The template draws one input for each entry and binds it to person by name, so a new entry
   * needs a key of the same name there. The literal types from "as const" let the compiler check
   * this. The name "email" also switches on the email input type and the address rule.
   */
  readonly fields = [
    { name: "firstName", label: "First name", autocomplete: "given-name", isRequired: true },
    { name: "lastName", label: "Last name", autocomplete: "family-name", isRequired: false },
    { name: "email", label: "Email", autocomplete: "email", isRequired: true },
    { name: "companyName", label: "Company", autocomplete: "organization", isRequired: false },
    { name: "region", label: "Region", autocomplete: "country-name", isRequired: false },
  ] as const;
  isSent = false;
  hasEnded = false;
  /**
   * Stays null until the lookup succeeds. The form works without it and merely lacks the lines
   * about the event.
   */
  event: Awaited<ReturnType<EventRemote["getRequestedEvent"]>> | null = null;
  readonly formatInstant = formatInstant;

  async ngOnInit() {
    try {
      // A required input can't be read before Angular has set it, so the lookup waits for
      // ngOnInit.
      this.event = await this.#eventRemote.getRequestedEvent(this.eventNumber());
    } catch (error) {
      // Other failures leave the form in place, so that a request can still be sent.
      this.hasEnded = codeOf(error) === "ENDED"; // the answer tells of everything else
    }
  }

  /**
   * An arrow function, because the template passes it on as a value and "this" must remain the
   * page. If the request fails, the error goes to the caller and isSent stays false, which keeps
   * the form and what was typed.
   */
  ask = async () => {
    await this.#eventRemote.askForInvitation({ eventNumber: this.eventNumber(), ...this.person });
    this.isSent = true;
  };
}
