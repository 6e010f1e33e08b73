import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { TimeAgoPipe } from "../../core/dates/time-ago.ts";
import { simpleMarkup } from "../../core/toasts/markup.ts";
import type { NotificationItem } from "../../core/toasts/notification-item.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../room-client.ts";
import { RequestAnswers } from "./request-answers.ts";

/** What happened in this meeting, newest first, with the requests that can be answered. */
@Component({
  selector: "notifications-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, RequestAnswers, TimeAgoPipe],
  templateUrl: "./notifications-list.html",
  styleUrl: "./notifications-list.css",
})
export class NotificationsList {
  readonly room = inject(RoomClient);
  readonly notificationService = inject(ToastService);
  readonly simpleMarkup = simpleMarkup;

  get items() {
    return this.notificationService.groupNotifications.toReversed();
  }

  isRequest({ isQuestion, isInvitation, isRecordingRequest }: NotificationItem) {
    return isQuestion || isInvitation || isRecordingRequest;
  }

  badgeOf({ isRecordingRequest, isLockStatusRelatedNotification, color }: NotificationItem) {
    if (isRecordingRequest || isLockStatusRelatedNotification) return "room";
    return color === "orange" ? "alert" : color === "green" ? "good" : null;
  }
}
