/*
 * Shows the notifications kept by the toast service, sorted anew on each read, with an icon and a
 * badge worked out from each entry's fields. It holds no copy of the history, so whatever changes
 * in the service shows at the next check.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { TimeAgoPipe } from "../../core/dates/time-ago.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { simpleMarkup } from "../../core/toasts/markup.ts";
import { type NotificationItem, type NotificationType, waitsForAnswer } from "../../core/toasts/notification-item.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../room-client.ts";
import { RequestAnswers } from "./request-answers.ts";

/**
 * Types without an entry here get the "group" icon from iconOf, so a new type needs a line only if
 * it wants another one.
 */
const icons: Partial<Record<NotificationType, string>> = {
  chat_everyone: "chat_bubble",
  chat_group: "chat_bubble",
  chat_private: "chat_bubble",
  qa_question_public: "contact_support",
  qa_question_private: "contact_support",
  qa_answer: "check",
  file_shared: "folder",
};

/** The notification history: first what can be answered, then what has happened, each with the latest on top. */
@Component({
  selector: "notifications-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, OnePress, RequestAnswers, TimeAgoPipe],
  templateUrl: "./notifications-list.html",
  styleUrl: "./notifications-list.css",
})
export class NotificationsList {
  readonly room = inject(RoomClient);
  readonly notificationService = inject(ToastService);
  readonly simpleMarkup = simpleMarkup;
  /** Emits when an entry has opened what it is about. */
  @Output() readonly opened = new EventEmitter<void>();

  get items() {
    // The copy matters: reversing in place would turn the service's own list round at every read.
    const newestFirst = this.notificationService.groupNotifications.toReversed();
    // Filtering keeps the order within each part. From a, b, c, with c the latest and only b
    // waiting for an answer, this makes b, c, a.
    return [...newestFirst.filter(this.isRequest), ...newestFirst.filter((item) => !this.isRequest(item))];
  }

  readonly isRequest = waitsForAnswer;

  iconOf = ({ notificationType }: NotificationItem) => icons[notificationType] ?? "group";

  badgeOf({ isRecordingRequest, isLockStatusRelatedNotification, color }: NotificationItem) {
    // Comes before the colours, so a recording or lock entry gets "room" even if it is orange or
    // green.
    if (isRecordingRequest || isLockStatusRelatedNotification) return "room";
    return color === "orange" ? "alert" : color === "green" ? "good" : null;
  }
}
