/*
 * Shows one emoji for each of four reaction flags that is set, so several can stand side by side
 * and a person without any gets nothing. Each has a spoken label from `reactionName`, which also
 * depends on the event's mode.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { reactionName } from "../../../protocol/room/reactions.ts";
import { RoomClient } from "../room-client.ts";
import type { ReactionFlags } from "../tiles/reaction-badges.ts";

/** A person's reactions, beside their name. */
@Component({
  selector: "reaction-signs",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (of.isRaiseHand) {
      <span class="emoji" role="img" [attr.aria-label]="reactionName('isRaiseHand', room.Event_mode)">✋</span>
    }
    @if (of.isUpVote) {
      <span class="emoji" role="img" [attr.aria-label]="reactionName('isUpVote', room.Event_mode)">👍</span>
    }
    @if (of.isDownVote) {
      <span class="emoji" role="img" [attr.aria-label]="reactionName('isDownVote', room.Event_mode)">👎</span>
    }
    @if (of.isWaveHand) {
      <span class="emoji" role="img" [attr.aria-label]="reactionName('isWaveHand', room.Event_mode)">👋</span>
    }
  `,
})
export class ReactionSigns {
  readonly room = inject(RoomClient);
  readonly reactionName = reactionName;
  /**
   * Angular sets this after construction, hence the `!`; a template that omits it doesn't compile.
   */
  @Input({ required: true }) of!: ReactionFlags;
}
