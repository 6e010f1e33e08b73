/*
 * Offers two buttons for a notification that asks something, and sends the pressed answer to the
 * room. The kind of request decides which call of the room carries it, and both buttons are locked
 * until that call has settled.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import type { NotificationItem } from "../../core/toasts/notification-item.ts";
import { RoomClient } from "../room-client.ts";

/** Yes or no to a request. Only one answer is sent, however often it is pressed. */
@Component({
  selector: "request-answers",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  template: `
    <button matButton="filled" class="vimo-small" [disabled]="isAnswering" (click)="answer(true)">
      {{ accept }}
    </button>
    <button matButton class="vimo-small" [disabled]="isAnswering" (click)="answer(false)">{{ decline }}</button>
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      gap: var(--vimo-space-1);
    }
  `,
})
export class RequestAnswers {
  readonly #room = inject(RoomClient);
  @Input({ required: true }) item!: NotificationItem;
  @Input() accept = "Accept";
  @Input() decline = "Decline";
  isAnswering = false;

  async answer(isAccepted: boolean) {
    // The disabled buttons only follow with the next redraw, so a quick second press could still
    // get here.
    if (this.isAnswering) return;
    this.isAnswering = true;
    try {
      await this.#send(isAccepted);
    } finally {
      // Runs after a failure too, so the person can try again. The error itself still goes on to
      // the caller.
      this.isAnswering = false;
    }
  }

  #send(isAccepted: boolean) {
    const { item } = this;
    // A recording request is answered by the asker's id and a word for the new right. The other
    // requests hand over the whole item.
    if (item.isRecordingRequest)
      return this.#room.recordAllowRemove({ id: item.srcPeerId, value: isAccepted ? "access" : "remove" });
    return isAccepted ? this.#room.acceptGroupJoinRequest(item) : this.#room.declineGroupJoinRequest(item);
  }
}
