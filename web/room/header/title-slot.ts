import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatTooltip } from "@angular/material/tooltip";
import { textOfMarkup } from "../../core/toasts/markup.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../room-client.ts";
import { RequestAnswers } from "./request-answers.ts";

/** The event's name, or in its place the one question that waits for my answer. */
@Component({
  selector: "title-slot",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatTooltip, RequestAnswers],
  template: `
    @if (notifications.topbarGroupNotification; as item) {
      <div class="request" role="status">
        <span class="text" [matTooltip]="textOfMarkup(item.text)">{{ textOfMarkup(item.text) }}</span>
        <request-answers [item]="item" />
        <button matButton class="vimo-small skip" (click)="room.skipNotification()">Skip</button>
      </div>
    } @else {
      <h1 class="cut" [title]="room.ME_event?.eventName">{{ room.ME_event?.eventName }}</h1>
    }
  `,
  styles: `
    :host {
      min-width: 0;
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
      max-width: 320px;
      max-height: 40px;
      overflow: hidden;
      overflow-wrap: anywhere;
    }
    .skip {
      --mat-button-text-label-text-color: var(--vimo-warning);
    }
    @keyframes appear {
      from {
        opacity: 0;
        translate: 0 -8px;
      }
    }
  `,
})
export class TitleSlot {
  readonly room = inject(RoomClient);
  readonly notifications = inject(ToastService);
  readonly textOfMarkup = textOfMarkup;
}
