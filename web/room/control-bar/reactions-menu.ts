/*
 * Shows four toggles for reactions and sends each press to the RoomClient. Whether a button looks
 * pressed is read from the flags on the room's own participant, not kept here, so it follows what
 * the room holds. A press asks for the opposite of the current flag and, where the menu closes at
 * once, then emits chosen.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { type ReactionFlag, reactionName } from "../../../protocol/room/reactions.ts";
import { Named } from "../../core/look/named.ts";
import { RoomClient } from "../room-client.ts";

/** My hand, my wave and my vote. Each stays until I take it back. In a webinar they have words. */
@Component({
  selector: "reactions-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Named],
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(4, auto);
      gap: var(--vimo-space-2);
    }
    h2 {
      grid-column: 1 / -1;
      font: var(--mat-sys-title-small);
      text-align: center;
    }
    div {
      display: grid;
      gap: var(--vimo-space-1);
      justify-items: center;
    }
    small {
      font: var(--mat-sys-label-small);
      color: var(--mat-sys-on-surface-variant);
    }
    button {
      width: 52px;
      height: 52px;
      border: 0;
      border-radius: 50%;
      background: var(--mat-sys-surface-container-high);
      font-size: 24px;
      cursor: pointer;
      transition: transform var(--vimo-fast) var(--vimo-ease);
    }
    button:hover {
      transform: scale(1.1);
    }
    button[aria-pressed="true"] {
      background: var(--mat-sys-primary);
    }
  `,
  template: `
    @if (room.ME_me; as me) {
      @if (isWebinar) {
        <h2>Reactions</h2>
      }
      @for (reaction of reactions; track reaction.emoji) {
        @let name = nameOf(reaction.flag);
        <div>
          <button
            class="emoji"
            [attr.aria-pressed]="me[reaction.flag]"
            [named]="name"
            [matTooltipDisabled]="isWebinar"
            (click)="reaction.set(!me[reaction.flag]); closesAtOnce && chosen.emit()"
          >
            {{ reaction.emoji }}
          </button>
          @if (isWebinar) {
            <small aria-hidden="true">{{ name }}</small>
          }
        </div>
      }
    }
  `,
})
export class ReactionsMenu {
  readonly room = inject(RoomClient);
  /**
   * Sent only where closesAtOnce holds, directly after the call to the room and without waiting
   * for its result.
   */
  @Output() readonly chosen = new EventEmitter<void>();

  /**
   * The constant type keeps each flag a literal, which lets the template index the participant
   * with it and pass it to nameOf. The emoji is the key by which the template tracks a row, so it
   * must be unique.
   */
  readonly reactions = [
    {
      emoji: "✋",
      flag: "isRaiseHand",
      // The hand has separate methods for up and down, while the others take the new state as an
      // argument.
      set: (on: boolean) => (on ? this.room.raiseHand() : this.room.downHand()),
    },
    { emoji: "👋", flag: "isWaveHand", set: (on: boolean) => this.room.updateWaveHandStatus(on) },
    { emoji: "👍", flag: "isUpVote", set: (on: boolean) => this.room.updateUpVoteStatus(on) },
    { emoji: "👎", flag: "isDownVote", set: (on: boolean) => this.room.updateDownVoteStatus(on) },
  ] as const;

  /** A reaction's name. The hand's button says what it does. */
  nameOf(flag: ReactionFlag) {
    // The hand's name stays "Raise hand" even when it is up; aria-pressed tells the difference.
    // Other names are looked up with the kind of event.
    return flag === "isRaiseHand" ? "Raise hand" : reactionName(flag, this.room.Event_mode);
  }

  /** Whether the menu closes after a press, as on phones, where it would cover what comes next. */
  get closesAtOnce() {
    return this.isWebinar || this.room.isMobileWebBrowser();
  }

  /**
   * Besides closing the menu, this adds the heading and the visible names, and turns the tooltips
   * off, as they would repeat those names.
   */
  get isWebinar() {
    return this.room.Event_mode === EventKind.Webinar;
  }
}
