/*
 * Lets somebody enter an event from a dialog, with one text field that takes either a link or a
 * number. The dialog checks and parses that text, then hands over to verifyAndJoin from
 * EventEntry. The fields eventLink, eventId, eventPass and pswEnable are shared with that base
 * class, and they also decide which inputs the template shows. After a refusal the dialog stays
 * open with the reason, and asks for a passcode or an access code if that is what was lacking. It
 * closes once the way into the room has succeeded.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef, MatDialogState } from "@angular/material/dialog";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { codeOf, reasonOf, unreachable } from "../../core/rest/remote.ts";
import { EventEntry } from "./event-entry.ts";
import { isLink } from "./event-entry-text.ts";

/** Enters an event by its link or number. Opened with a link, it tries that at once. */
@Component({
  selector: "join-new-event-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatDialogModule, MatFormField, MatIcon, MatIconButton, MatInput, MatLabel],
  template: `
    <h2 mat-dialog-title>Join an event</h2>
    <form [inert]="isLoading" (ngSubmit)="joinEvent()">
      <mat-dialog-content>
        <mat-form-field>
          <mat-label>Event ID or link</mat-label>
          <input
            matInput
            name="entry"
            autocomplete="off"
            autocapitalize="none"
            placeholder="Enter Event ID or Link"
            [ngModel]="eventLink || eventId"
            (ngModelChange)="linkField($event)"
          />
        </mat-form-field>
        @if (pswEnable) {
          <mat-form-field>
            <mat-label>Meeting Password</mat-label>
            <input matInput name="passcode" autocomplete="off" autocapitalize="none" [(ngModel)]="eventPass" />
          </mat-form-field>
        }
        @if (askForAccessCode) {
          <mat-form-field>
            <mat-label>Access code</mat-label>
            <input
              matInput
              name="accessCode"
              autocomplete="off"
              autocapitalize="none"
              placeholder="Enter your unique Access Code"
              [(ngModel)]="accessCode"
            />
          </mat-form-field>
          <p class="muted">Don't have a code? <button matButton type="button" (click)="register()">Register</button></p>
        }
        @for (line of [error, emptyFields]; track $index) {
          @if (line) {
            <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ line }}</p>
          }
        }
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton="filled" [attr.aria-busy]="isLoading">
          {{ askForAccessCode ? "Verify & Join" : "Join Event" }}
        </button>
      </mat-dialog-actions>
    </form>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styleUrl: "./join.css",
})
export class JoinNewEventDialog extends EventEntry implements OnInit {
  readonly #dialogRef = inject(MatDialogRef);
  readonly #focusField = fieldFocus();
  /**
   * Null when the dialog is opened without data, in which case it waits for somebody to type.
   */
  readonly #data = inject<{ eventLink: string } | null>(MAT_DIALOG_DATA);

  async register() {
    this.#dialogRef.close();
    await this.goToRegistration();
  }

  ngOnInit() {
    if (!this.#data) return;
    this.eventLink = this.#data.eventLink;
    void this.joinEvent();
  }

  /**
   * The text goes into eventLink whatever it is, because joinEvent checks and parses that field.
   * If isLink turns down "123456", eventId holds it too and the passcode field appears. A link
   * hides that field and leaves eventId as it was until the link is parsed.
   */
  linkField(text: string) {
    this.eventLink = text;
    this.pswEnable = !isLink(text);
    if (this.pswEnable) this.eventId = text;
  }

  async joinEvent() {
    this.emptyFields = "";
    this.error = "";
    if (!this.eventLink.trim()) {
      this.emptyFields = this.pswEnable ? "Please enter event id." : "Please enter event link.";
      return;
    }
    // A dialog opened with a link has set only eventLink, so eventId has to come out of this step
    // before it is checked below.
    if (!this.parseEventUrl()) return;
    if (!this.eventId) {
      this.error = "Invalid Event ID";
      return;
    }
    const { CurrentUser } = this.appState;
    // The join page reads the same key to fill in a name. For a guest nothing is written, so a
    // name kept earlier stays.
    if (CurrentUser) sessionStorage.setItem("peerName", CurrentUser.firstName);
    await this.verifyAndJoin();
  }

  handleRoomJoinError(error: unknown) {
    this.eventRemote.handleException(error);
    const { CurrentUser } = this.appState;
    const isNotInvited = CurrentUser && codeOf(error) === "NOT_INVITED";
    // The text is settled before the codes are told apart, since askForCode below is given the
    // same one.
    this.error = isNotInvited ? this.notInvited(CurrentUser.email) : reasonOf(error, unreachable);
    if (codeOf(error) === "ACCESS_CODE_REQUIRED") this.askForCode(this.error);
    if (codeOf(error) !== "WRONG_PASSCODE") return;
    // A link has no field for the passcode, so go on with the event's number.
    this.eventLink = this.eventId;
    // The template has a passcode field only while this is true, so it is set before the focus is
    // sent there.
    this.pswEnable = true;
    this.#focusField("[name=passcode]");
  }

  override async navigateToRoom() {
    // Joining waits for answers, and the close button works all the while. Without this check,
    // somebody who has given up would still be taken into the room.
    if (this.#dialogRef.getState() !== MatDialogState.OPEN) return; // closed meanwhile
    await super.navigateToRoom();
    // Comes after the wait, so that a failed navigation leaves the dialog open.
    this.#dialogRef.close();
  }
}
