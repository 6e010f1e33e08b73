import { LiveAnnouncer } from "@angular/cdk/a11y";
import { DestroyRef, inject, Injector, Service } from "@angular/core";
import { MatSnackBar, type MatSnackBarRef } from "@angular/material/snack-bar";
import { race, timer } from "rxjs";
import { AppClosing } from "../app-closing.ts";
import { desktopBridge } from "../bridge.ts";
import { isMobileWebBrowser } from "../device.ts";
import { textOfMarkup } from "./markup.ts";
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
/** Milliseconds until another toast may replace one. A whole hall may greet, so only warnings stay longer. */
const readingTimes = { warning: 4000, other: 200 };
/** Milliseconds after which a said text is removed, as it would stand at the end of every later page. */
const saidFor = 10_000;
/** Milliseconds between two notifications of the system. */
const noticePause = 300;

interface Toast extends ToastData {
  duration: number;
}

const chatTypes: NotificationType[] = ["chat_private", "chat_group", "chat_everyone"];

const isWarning = ({ kind }: Pick<Toast, "kind">) => kind === ToastKind.Warning || kind === ToastKind.Danger;

/** Shows toasts, and keeps them in the notification history. */
@Service()
export class ToastService {
  readonly #snackBar = inject(MatSnackBar);
  readonly #announcer = inject(LiveAnnouncer);
  readonly #life = inject(DestroyRef);
  readonly #injector = inject(Injector);

  /** The history, oldest first. */
  groupNotifications: NotificationItem[] = [];
  /** The entry that the header shows. */
  topbarGroupNotification: NotificationItem | null = null;
  /** Entries that the bell counts until the user has looked. */
  #unseen = new WeakSet<NotificationItem>();
  #shown: { text: string; toast: MatSnackBarRef<ToastNotice> } | null = null;
  /** Whether the last toast needs more time. New ones wait. */
  #isBeingRead = false;
  #waiting: Toast[] = [];
  #notifiedAt = -Infinity;
  readonly #unsaid: string[] = [];

  /** The number on the bell's badge; 0 after the user has looked. */
  get nPendingNotifications() {
    return this.groupNotifications.filter((item) => this.#unseen.has(item)).length;
  }

  /** Notes that the user looks at the history. */
  markAsSeen() {
    this.#unseen = new WeakSet();
  }

  /** Shows simple markup at the top of the window. A press on it calls `onClick`. */
  toast(text: string, kind: ToastKind = ToastKind.Info, duration = 3000, onClick?: () => void) {
    const wanted = duration || 3000;
    const shown = isMobileWebBrowser ? Math.min(wanted, 6000) : wanted;
    // Apart from warnings, only the last toast that came meanwhile is shown.
    this.#waiting = this.#waiting.filter((toast) => toast.text !== text && isWarning(toast));
    this.#waiting.push({ text, kind, onClick, isLong: shown > 5000, duration: shown });
    this.#showWaiting();
  }

  /** Warns of what only a new page mends. A press loads it, as the desktop app has no button for that. */
  askToReload(text: string) {
    this.toast(text, ToastKind.Danger, 15_000, () => void this.#injector.get(AppClosing).reload());
  }

  /** Takes a toast away whose words no longer help. */
  takeAway(text: string) {
    this.#waiting = this.#waiting.filter((toast) => toast.text !== text);
    if (this.#shown?.text === text) this.#shown.toast.dismiss();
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

  /** Says something to screen readers. Unsaid texts are sent again, as the announcer would drop them. */
  say(text: string) {
    this.#unsaid.push(text);
    void this.#announcer.announce(this.#unsaid.join("\n"), saidFor).then(() => (this.#unsaid.length = 0));
  }

  /** Asks for the system's notifications. Call it after a press, as browsers expect that. */
  askToNotify() {
    if (!desktopBridge() && "Notification" in window && Notification.permission === "default")
      void Notification.requestPermission().catch(() => {}); // counts as a no
  }

  /**
   * Shows a notification of the system. In a browser only to users who look elsewhere, and miss the toast. With a `tag`
   * it replaces the last one that had the same, where many may come. Of several at the same moment only one is shown.
   */
  notifySystem(title: string, body: string, tag = "") {
    if (performance.now() < this.#notifiedAt + noticePause) return;
    this.#notifiedAt = performance.now();
    this.#notify(title, body, tag);
  }

  /** The same of what can't wait, however much is written in the chat at that moment. */
  notifyAtOnce(text: string) {
    this.#notify("Vimo", text, "");
  }

  #notify(title: string, body: string, tag: string) {
    const bridge = desktopBridge();
    if (bridge) void bridge.showNotification({ title, body, tag }).catch(() => false);
    else if (!document.hasFocus() && "Notification" in window && Notification.permission === "granted")
      try {
        new Notification(title, { body, tag });
      } catch {
        // Android's browsers only let service workers do this. The page shows a toast anyway.
      }
  }

  /** Tells of something that the user may not be there to read: it stays in the history. A press can undo it. */
  tellAbsent(text: string, takeBack?: () => void) {
    this.toast(text, ToastKind.Warning, 15_000, takeBack);
    this.pushToHistory(text, "orange", "general", takeBack ?? null);
  }

  /** The same of what can't wait, such as a show that has ended: the system tells it wherever the user looks. */
  tellAtOnce(text: string, press?: () => void) {
    this.tellAbsent(text, press);
    this.notifyAtOnce(textOfMarkup(text));
  }

  pushToHistory(
    text: string,
    color = "green",
    notificationType: NotificationType = "general",
    clickCallback: (() => void) | null = null,
    srcPeerId = "",
  ) {
    this.remember(notificationItem({ text, color, notificationType, clickCallback, srcPeerId }), true);
  }

  /** Adds an entry to the history. If that is full, the oldest one without an open question goes. */
  remember(item: NotificationItem, isCounted = false) {
    this.groupNotifications.push(item);
    if (isCounted) this.#unseen.add(item);
    if (this.groupNotifications.length <= longestHistory) return;
    const oldest = this.groupNotifications.findIndex((one) => !waitsForAnswer(one));
    if (oldest >= 0) this.groupNotifications.splice(oldest, 1);
  }

  /** Removes entries about chats that were read: of one kind, of one person, or all. */
  removeChatNotifications(notificationType?: NotificationType, peerId?: string) {
    const isRead = (item: NotificationItem) =>
      notificationType
        ? item.notificationType === notificationType &&
          (notificationType !== "chat_private" || !peerId || item.srcPeerId === peerId)
        : chatTypes.includes(item.notificationType);
    const read = this.groupNotifications.filter(isRead);
    this.groupNotifications = this.groupNotifications.filter((item) => !isRead(item));
    for (const { text } of read) this.takeAway(text);
    if (this.topbarGroupNotification && isRead(this.topbarGroupNotification)) this.topbarGroupNotification = null;
  }

  clearNotifications() {
    this.groupNotifications = [];
    this.topbarGroupNotification = null;
  }
}
