/*
 * Shows at most one question beside the event's name, in a fixed order of rank: a request from the
 * notifications, then people who knock, then the reminder that my whole screen is shared. The
 * template and the getter that identifies the question go through the same order and must be
 * changed together. On phones each request from the notifications also gets a timer that skips it.
 * Answers go to the room through the nested buttons, the admission function or the function that
 * stops sharing.
 */
import { ChangeDetectionStrategy, Component, type DoCheck, inject, type OnDestroy } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatTooltip } from "@angular/material/tooltip";
import { isMobileWebBrowser } from "../../core/device.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { textOfMarkup } from "../../core/toasts/markup.ts";
import type { NotificationItem } from "../../core/toasts/notification-item.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { EventKind } from "../../../protocol/enumerations.ts";
import { admit } from "../lobby/admission.ts";
import { isInStudio } from "../page/room-screen.ts";
import { isWholeScreenShared, stopSharingWholeScreen } from "../page/shared-surface.ts";
import { RoomClient } from "../room-client.ts";
import { RequestAnswers } from "./request-answers.ts";

/**
 * In milliseconds, so a request stays for 7 seconds.
 */
const phonePatience = 7000;

/** The event's name, or in its place a question that waits for my answer. */
@Component({
  selector: "title-slot",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatTooltip, OnePress, RequestAnswers],
  host: { "[class.asks]": "asked", "[class.isShared]": "isWholeScreenShared" },
  template: `
    <div class="slot" [onePress]="asked">
      @if (notifications.topbarGroupNotification; as item) {
        <div class="request" role="status">
          <span class="text" [matTooltip]="textOfMarkup(item.text)">{{ textOfMarkup(item.text) }}</span>
          <request-answers [item]="item" />
          <button matButton class="vimo-small skip" (click)="room.skipNotification()">Skip</button>
        </div>
      } @else if (room.isKnocking && room.GS_nonGroupedPeers.length) {
        <div class="request" role="status">
          <span class="text">{{ room.knockText }}</span>
          <button matButton="filled" class="vimo-small" (click)="admit()">{{ isOne ? "Admit" : "Admit All" }}</button>
          <button matButton class="vimo-small skip" (click)="room.isKnocking = false">Skip</button>
        </div>
      } @else if (isWholeScreenShared) {
        <div class="request">
          <span class="text" role="status">{{ viewers }} your whole screen</span>
          <button matButton="filled" class="vimo-small vimo-danger" (click)="stopSharing(room)">Stop sharing</button>
        </div>
      }
      <h1 class="cut" [title]="room.ME_event?.eventName">{{ room.ME_event?.eventName }}</h1>
    </div>
  `,
  styles: `
    :host {
      min-width: 0;
    }
    .slot {
      display: contents;
    }
    h1 {
      font: var(--mat-sys-title-medium);
    }
    .request {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      padding: var(--vimo-space-1) var(--vimo-space-1) var(--vimo-space-1) var(--vimo-space-4);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface);
      animation: appear var(--vimo-base) var(--vimo-ease);
    }
    .text {
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      min-width: 96px;
      max-width: 320px;
      overflow: hidden;
      overflow-wrap: anywhere;
    }
    button,
    request-answers {
      flex: none;
      white-space: nowrap;
    }
    @media (min-width: 820px) {
      :host(.asks) {
        min-width: min-content;
      }
    }
    .skip {
      --mat-button-text-label-text-color: var(--vimo-warning);
    }
    .request + h1 {
      display: none;
    }
    @media (max-width: 819px) {
      .request {
        position: absolute;
        z-index: var(--vimo-z-header);
        top: var(--vimo-header);
        inset-inline: var(--vimo-space-2);
        box-shadow: var(--mat-sys-level3);
      }
      .text {
        flex: 1;
        max-width: none;
      }
      .request + h1 {
        display: block;
      }
    }
    /* Two answers and Skip would leave a question no room beside them. */
    @media (max-width: 479px) {
      .request {
        flex-wrap: wrap;
        justify-content: end;
      }
      .text:has(+ request-answers) {
        flex-basis: 100%;
      }
    }
    @keyframes appear {
      from {
        opacity: 0;
        translate: 0 -8px;
      }
    }
  `,
})
export class TitleSlot implements DoCheck, OnDestroy {
  readonly room = inject(RoomClient);
  readonly notifications = inject(ToastService);
  /**
   * Templates reach only members of the class, so the imported functions are held as fields.
   */
  readonly textOfMarkup = textOfMarkup;
  readonly stopSharing = stopSharingWholeScreen;
  /**
   * The request that the timer below belongs to, or null without one.
   */
  #offered: NotificationItem | null = null;
  #phoneTimer?: ReturnType<typeof setTimeout>;

  /** What the buttons are about, or "" without any. */
  get asked() {
    // The first match wins, as in the template. The result goes to onePress and, as true or false,
    // to the class "asks" on the host.
    const { topbarGroupNotification: question } = this.notifications;
    if (question) return question.notificationId;
    // For one person the text of the knock tells the questions apart. From two on the value stays
    // "several", so a third person at the door doesn't count as a new question.
    if (this.room.isKnocking && this.room.GS_nonGroupedPeers.length)
      return this.isOne ? this.room.knockText : "several";
    return this.isWholeScreenShared ? "screen" : "";
  }

  get isWholeScreenShared() {
    return isWholeScreenShared(this.room);
  }

  get isOne() {
    return this.room.GS_nonGroupedPeers.length === 1;
  }

  get viewers() {
    // A private share is checked first, as it reaches only my group in whatever kind of event.
    // Both the setting and a second video track must be there.
    if (this.room.ME_privateScreenShare && this.room.ME_secondVideoTrack) return "Your group sees";
    if (this.room.Event_mode !== EventKind.Studio) return "Everybody sees";
    return isInStudio(this.room) ? "Everybody on the stage sees" : "The audience sees";
  }

  admit() {
    // Hands over everyone without a group at the moment of the press, so the same call serves one
    // person or many.
    admit(this.room, this.room.GS_nonGroupedPeers);
  }

  /** On a phone, shows a question only for a moment. After that it is in the list of notifications. */
  ngDoCheck() {
    // Off phones this is null, which equals the initial value, so the method returns below and no
    // timer ever starts.
    const offered = isMobileWebBrowser ? this.notifications.topbarGroupNotification : null;
    // This hook runs with every check of the parent's view. Without the comparison each run would
    // start the time again, and a busy page would never let it end.
    if (offered === this.#offered) return;
    this.#offered = offered;
    // The old timer must go before a new one starts, or it would skip the wrong question. If a
    // second request replaces the first after 5 seconds, it gets its full 7 and not the 2 that
    // were left.
    clearTimeout(this.#phoneTimer);
    if (offered) this.#phoneTimer = setTimeout(() => this.room.skipNotification(), phonePatience);
  }

  ngOnDestroy() {
    // Otherwise the timer could skip a request after the header has gone.
    clearTimeout(this.#phoneTimer);
  }
}
