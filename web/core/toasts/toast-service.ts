import { LiveAnnouncer } from "@angular/cdk/a11y";
import { DestroyRef, inject, Service } from "@angular/core";
import { MatSnackBar, type MatSnackBarRef } from "@angular/material/snack-bar";
import { race, timer } from "rxjs";
import { desktopBridge } from "../bridge.ts";
import { isMobileWebBrowser } from "../device.ts";
import { notificationItem, type NotificationItem, type NotificationType, waitsForAnswer } from "./notification-item.ts";
import { ToastNotice, type ToastData } from "./toast-notice.ts";

export const ToastKind = {
  Success: "Success",
  Primary: "Primary",
  Info: "Info",
  secondary: "secondary",
  Warning: "Warning",
  Danger: "Danger",
} as const;
export type ToastKind = (typeof ToastKind)[keyof typeof ToastKind];

const longestHistory = 200;
/** So long a warning stands before another toast takes its place, and any other: a hall may greet all at once. */
const readingTimes = { warning: 4000, other: 200 };
/** Then it is gone from where screen readers read: it would stand at the end of every later page. */
const saidFor = 10_000;
/** Between two notices of the system. */
const noticePause = 300;

interface Toast extends ToastData {
  duration: number;
}

const chatTypes: NotificationType[] = ["chat_private", "chat_group", "chat_everyone"];

const isWarning = ({ kind }: Pick<Toast, "kind">) => kind === ToastKind.Warning || kind === ToastKind.Danger;

/** Tells the user something in passing, and keeps what was told in the notification history. */
@Service()
export class ToastService {
  readonly #snackBar = inject(MatSnackBar);
  readonly #announcer = inject(LiveAnnouncer);
  readonly #life = inject(DestroyRef);

  /** The history, oldest first. */
  groupNotifications: NotificationItem[] = [];
  /** The one that the header offers. */
  topbarGroupNotification: NotificationItem | null = null;
  /** Entries that the badge no longer counts. */
  #seen = new WeakSet<NotificationItem>();
  #pending = 0;
  #shown: { text: string; toast: MatSnackBarRef<ToastNotice> } | null = null;
  /** What comes meanwhile waits. */
  #isBeingRead = false;
  #waiting: Toast[] = [];
  #notifiedAt = -Infinity;
  readonly #unsaid: string[] = [];

  /** What the bell's badge counts: 0 when its user has looked. */
  get nPendingNotifications() {
    return this.#pending;
  }
  set nPendingNotifications(count) {
    this.#pending = Math.max(0, count);
    if (this.#pending === 0) this.#seen = new WeakSet(this.groupNotifications);
  }

  /** Shows simple markup at the top of the window. A click on it runs `onClick`. */
  toast(text: string, kind: ToastKind = ToastKind.Info, duration = 3000, onClick?: () => void) {
    const wanted = duration || 3000;
    const shown = isMobileWebBrowser ? Math.min(wanted, 6000) : wanted;
    // Of all that passes meanwhile, only the last is shown.
    this.#waiting = this.#waiting.filter((toast) => toast.text !== text && isWarning(toast));
    this.#waiting.push({ text, kind, onClick, isLong: shown > 5000, duration: shown });
    this.#showWaiting();
  }

  #showWaiting() {
    const next = this.#isBeingRead || this.#life.destroyed ? undefined : this.#waiting.shift();
    if (next) this.#show(next);
  }

  #show({ duration, ...data }: Toast) {
    const toast = this.#snackBar.openFromComponent<ToastNotice, ToastData>(ToastNotice, {
      data,
      duration,
      verticalPosition: "top",
      politeness: data.kind === ToastKind.Danger ? "assertive" : "polite",
    });
    this.#shown = { text: data.text, toast };
    this.#isBeingRead = true;
    const readingTime = readingTimes[isWarning(data) ? "warning" : "other"];
    race(timer(readingTime), toast.afterDismissed()).subscribe(() => {
      this.#isBeingRead = false;
      this.#showWaiting();
    });
  }

  /** Tells screen readers what shows itself to who looks. The announcer would drop what it hasn't said yet. */
  say(text: string) {
    this.#unsaid.push(text);
    void this.#announcer.announce(this.#unsaid.join("\n"), saidFor).then(() => (this.#unsaid.length = 0));
  }

  /** After a press: browsers show notifications only of pages whose user has said yes. */
  askToNotify() {
    if (!desktopBridge() && "Notification" in window && Notification.permission === "default")
      void Notification.requestPermission().catch(() => {}); // as good as a no
  }

  /** Shows a notification of the system: in a browser to who looks elsewhere, as the page tells all others itself. */
  notifySystem(title: string, body: string) {
    if (performance.now() < this.#notifiedAt + noticePause) return;
    this.#notifiedAt = performance.now();
    const bridge = desktopBridge();
    if (bridge) void bridge.showNotification({ title, body }).catch(() => false);
    else if (!document.hasFocus() && "Notification" in window && Notification.permission === "granted")
      try {
        new Notification(title, { body });
      } catch {
        // Android's browsers leave this to service workers: the page tells it all the same.
      }
  }

  /** For what its user has to learn, and may not be there to read: it stays in the history. A press can take it back. */
  tellAbsent(text: string, takeBack?: () => void) {
    this.toast(text, ToastKind.Warning, 15_000, takeBack);
    this.pushToHistory(text, "orange", "general", takeBack ?? null);
  }

  pushToHistory(
    text: string,
    color = "green",
    notificationType: NotificationType = "general",
    clickCallback: (() => void) | null = null,
    srcPeerId = "",
  ) {
    this.remember(notificationItem({ text, color, notificationType, clickCallback, srcPeerId }));
    this.nPendingNotifications++;
  }

  /** What is oldest makes way for it, unless it waits for an answer. */
  remember(item: NotificationItem) {
    this.groupNotifications.push(item);
    if (this.groupNotifications.length <= longestHistory) return;
    const oldest = this.groupNotifications.findIndex((one) => !waitsForAnswer(one));
    if (oldest >= 0) this.groupNotifications.splice(oldest, 1);
  }

  /** Drops what tells of chats that are read: of one kind, of one person, or all. */
  removeChatNotifications(notificationType?: NotificationType, peerId?: string) {
    const isRead = (item: NotificationItem) =>
      notificationType
        ? item.notificationType === notificationType &&
          (notificationType !== "chat_private" || !peerId || item.srcPeerId === peerId)
        : chatTypes.includes(item.notificationType);
    const read = this.groupNotifications.filter(isRead);
    this.groupNotifications = this.groupNotifications.filter((item) => !isRead(item));
    this.#waiting = this.#waiting.filter((toast) => !read.some(({ text }) => text === toast.text));
    if (read.some(({ text }) => text === this.#shown?.text)) this.#shown?.toast.dismiss();
    this.nPendingNotifications -= read.filter((item) => !this.#seen.has(item)).length;
    if (this.topbarGroupNotification && isRead(this.topbarGroupNotification)) this.topbarGroupNotification = null;
  }

  clearNotifications() {
    this.groupNotifications = [];
    this.topbarGroupNotification = null;
    this.nPendingNotifications = 0;
  }
}
