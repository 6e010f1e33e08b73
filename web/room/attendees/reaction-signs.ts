import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import type { ReactionFlags } from "../tiles/reaction-badges.ts";

/** What a person signals, beside their name. */
@Component({
  selector: "reaction-signs",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (of.isRaiseHand) {
      <span class="emoji" role="img" aria-label="Hand raised">✋</span>
    }
    @if (of.isUpVote) {
      <span class="emoji" role="img" aria-label="Votes up">👍</span>
    }
    @if (of.isDownVote) {
      <span class="emoji" role="img" aria-label="Votes down">👎</span>
    }
    @if (of.isWaveHand) {
      <span class="emoji" role="img" aria-label="Waves">👋</span>
    }
  `,
})
export class ReactionSigns {
  @Input({ required: true }) of!: ReactionFlags;
}
