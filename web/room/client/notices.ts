import { inject, Service } from "@angular/core";
import type { ReceivedPublicMessage } from "../../../protocol/room/chat.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { notificationItem, type NotificationItem, waitsForAnswer } from "../../core/toasts/notification-item.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Devices } from "./devices.ts";
import { Peers } from "./peers.ts";

/** Milliseconds between two sounds, so that of several notices at once only one is heard. */
const soundPause = 500;

const isQuestionOf = (peerId: string, item: NotificationItem) => item.srcPeerId === peerId && waitsForAnswer(item);

/** Who has written something, as toasts and notices name them, with the mark that hosts have wherever people read. */
export const writerOf = ({ userName, isByHost }: Pick<ReceivedPublicMessage, "userName" | "isByHost">) =>
  `<b>${escapeMarkup(userName)}</b>${isByHost ? " <mark>(Host)</mark>" : ""}`;

/** The history of notices, and the one question that the header shows. */
@Service()
export class Notices {
  readonly #devices = inject(Devices);
  readonly #toast = inject(ToastService);
  #soundedAt = -Infinity;

  constructor() {
    inject(Peers).peerLeft.subscribe(({ id }) => this.#dropQuestionsOf(id));
  }

  generateNewGroupNotificationId() {
    return `harlen-notification-${String(Math.floor(Math.random() * 1_000_000_000))}-group`;
  }

  playNotificationAudio() {
    if (performance.now() < this.#soundedAt + soundPause) return;
    this.#soundedAt = performance.now();
    const sound = new Audio("/assets/sounds/notification.mp3");
    void this.#devices
      .takeSpeaker(sound)
      .then(() => sound.play())
      .catch(() => {}); // browsers are silent before the first press
  }

  /**
   * Adds a question that waits for my answer. The header shows it if it is free. `text` is shown as it is. After a lost
   * connection the same may come again.
   */
  ask(question: Partial<NotificationItem> & { notificationId: string; text: string }) {
    if (this.#toast.groupNotifications.some(({ notificationId }) => notificationId === question.notificationId)) return;
    const item = notificationItem({ ...question, text: escapeMarkup(question.text) });
    this.#toast.remember(item, true);
    this.#toast.topbarGroupNotification ??= item;
    this.playNotificationAudio();
    this.#toast.notifySystem("Vimo", question.text);
  }

  /** Adds a notice, and shows it as a toast. `text` is shown as it is. */
  tell(text: string, details: Partial<NotificationItem> = {}) {
    const item = notificationItem({ ...details, text: escapeMarkup(text) });
    this.#toast.remember(item);
    this.#toast.toast(item.text, ToastKind.Info, 5000);
  }

  removeGroupNotification(notificationId: string, peerId?: string, groupId?: string) {
    const item = this.#toast.groupNotifications.find((entry) => {
      if (groupId) return entry.destGroupId === groupId;
      return peerId ? isQuestionOf(peerId, entry) : entry.notificationId === notificationId;
    });
    if (item) this.#remove(item);
  }

  /** Removes the questions of somebody who has left. Other notices stay, as nobody could read them anywhere else. */
  #dropQuestionsOf(peerId: string) {
    const asked = this.#toast.groupNotifications.filter((item) => isQuestionOf(peerId, item));
    for (const item of asked) this.#remove(item);
  }

  settle(item: NotificationItem) {
    item.isResolved = true;
    this.#remove(item);
  }

  /** Removes requests to join a group that I have left. */
  settleRequestsTo(groupId: string) {
    const isOver = (entry: NotificationItem) =>
      entry.isQuestion && !entry.isInvitation && entry.destGroupId === groupId;
    for (const item of this.#toast.groupNotifications.filter(isOver)) this.settle(item);
  }

  /** Leaves the header's question for later, and shows the next one. */
  skipNotification() {
    const shown = this.#toast.topbarGroupNotification;
    if (!shown) return;
    shown.isSkippedInTopBar = true;
    this.#toast.topbarGroupNotification =
      this.#toast.groupNotifications.find(
        (item) => item !== shown && !item.isSkippedInTopBar && (item.isQuestion || item.isInvitation),
      ) ?? null;
  }

  #remove(item: NotificationItem) {
    if (this.#toast.topbarGroupNotification === item) this.skipNotification();
    this.#toast.groupNotifications = this.#toast.groupNotifications.filter((entry) => entry !== item);
  }
}
