/*
 * Draws a badge for each reaction that is set, and tells callers through `hasSigns` whether there
 * is one to draw. The flags come in from outside and nothing here clears them, so a badge stays
 * until its flag is taken back. Emoji are labelled for screen readers through `reactionName`,
 * which is given the room's event mode, and a raised hand shows the number that the room's
 * `turnOf` returns.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { reactionName } from "../../../protocol/room/reactions.ts";
import { RoomClient } from "../room-client.ts";

/**
 * The whole object goes to `turnOf`, so it carries `handRaisedAt` beside the flags that the badges
 * test.
 */
export interface ReactionFlags extends Pick<PeerRecord, "handRaisedAt"> {
  isUpVote: boolean;
  isDownVote: boolean;
  isWaveHand: boolean;
  isRaiseHand: boolean;
}

/**
 * Looks at the same four flags as the template, so a new kind of badge must be added in both
 * places. `handRaisedAt` alone doesn't count: with all four flags false the result is false.
 */
export const hasSigns = ({ isUpVote, isDownVote, isWaveHand, isRaiseHand }: ReactionFlags) =>
  isUpVote || isDownVote || isWaveHand || isRaiseHand;

/** A person's reactions, each for as long as it holds. */
@Component({
  selector: "reaction-badges",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    @if (of.isUpVote) {
      <span class="badge emoji" role="img" [attr.aria-label]="reactionName('isUpVote', room.Event_mode)">👍</span>
    }
    @if (of.isDownVote) {
      <span class="badge emoji" role="img" [attr.aria-label]="reactionName('isDownVote', room.Event_mode)">👎</span>
    }
    @if (of.isWaveHand) {
      <span class="badge emoji" role="img" [attr.aria-label]="reactionName('isWaveHand', room.Event_mode)">👋</span>
    }
    @if (of.isRaiseHand) {
      @let turn = room.turnOf(of);
      <span class="badge hand num" role="img" [attr.aria-label]="'Hand raised, number ' + turn">
        <mat-icon class="fill">back_hand</mat-icon>{{ turn }}
      </span>
    }
  `,
  styles: `
    :host {
      position: absolute;
      top: var(--vimo-tile-top, 8px);
      left: 8px;
      z-index: var(--vimo-z-tile-badge);
      display: flex;
      gap: 4px;
      pointer-events: none;
    }
    .badge {
      display: grid;
      place-items: center;
      min-width: 36px;
      height: 28px;
      border-radius: 14px;
      background: var(--vimo-tile-chip);
      font-size: 16px;
      animation: appear var(--vimo-base) var(--vimo-ease);
    }
    .hand {
      grid-auto-flow: column;
      gap: 4px;
      padding: 0 10px 0 8px;
      font: var(--mat-sys-label-medium);
      background: var(--vimo-hand);
      color: #2b1f00;
      --vimo-icon: 16px;
    }
    /* The face stays free. */
    @container (height < 120px) {
      :host {
        top: var(--vimo-tile-top, 4px);
        left: 4px;
        gap: 2px;
      }
      .badge {
        min-width: 22px;
        height: 18px;
        font-size: 11px;
      }
      .hand {
        gap: 2px;
        padding: 0 6px 0 4px;
        font: var(--mat-sys-label-small);
        --vimo-icon: 12px;
      }
    }
    @keyframes appear {
      from {
        opacity: 0;
        translate: 0 8px;
      }
    }
  `,
})
export class ReactionBadges {
  readonly room = inject(RoomClient);
  /**
   * A template reaches the members of its class but not the imports, hence this field.
   */
  readonly reactionName = reactionName;
  @Input({ required: true }) of!: ReactionFlags;
}
