/*
 * Shows a notice with one button, whose words depend on two things: whether the room may go on,
 * read from RoomClient at each check, and whether feedback is wanted, fetched once at the start.
 * Either label calls the same RoomExit.leave(), so only the wording changes here.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { feedbackFormConfig } from "../../../protocol/webinar/feedback-form.ts";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { RoomClient } from "../room-client.ts";
import { RoomExit } from "./room-exit.ts";
import { RoomNotice } from "./room-notice.ts";

/** Shown to people who come when all others have left. If the host opens the event again, the page goes on by itself. */
@Component({
  selector: "event-over",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, RoomNotice],
  styles: ":host { display: grid; }",
  template: `
    <room-notice
      icon="waving_hand"
      [heading]="room.mayGoOn ? 'Everybody has left' : 'This event has ended'"
      [text]="(room.ME_event?.eventName ?? '') + (room.mayGoOn ? goesOn : '')"
    >
      <button [matButton]="room.mayGoOn && !isAsked ? 'tonal' : 'filled'" (click)="exit.leave()">
        {{ isAsked ? "Give feedback" : "Leave" }}
      </button>
    </room-notice>
  `,
})
export class EventOver implements OnInit {
  readonly room = inject(RoomClient);
  readonly exit = inject(RoomExit);
  readonly #remote = inject(WebinarRemote);
  /** Whether the host wants feedback. */
  isAsked = false;
  /**
   * Begins with a line break, as it is appended to the event's name.
   */
  readonly goesOn = "\nIf the event goes on, this page continues by itself.";

  /**
   * The notice is drawn before the answer arrives, so the button says "Leave" until then. It stays
   * so without an event id, or when the form is read as null.
   */
  async ngOnInit() {
    const { eventId } = this.room.postWebinarFeedback ?? {};
    if (!eventId) return;
    const event = await this.#remote.getPublicEventConfig(eventId);
    this.isAsked = readDocument(feedbackFormConfig, event.feedbackFormConfig) !== null;
  }
}
