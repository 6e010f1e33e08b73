/*
 * Shows emojis from the room's stream as they arrive and lets CSS move and fade them. An entry
 * lives in floatingReactions as long as its animation: the subscription adds it, and the end of
 * the animation removes it. The layer takes no clicks, is hidden from screen readers and ends
 * where the side panel begins.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";

interface FloatingReaction {
  id: number;
  emoji: string;
  /** In percent of the stage's width. */
  left: number;
  /** In seconds. */
  animationDuration: number;
}

/** Reactions, each rising over the stage as it comes. */
@Component({
  selector: "floating-reactions",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "aria-hidden": "true", "[style.right.px]": "panel.taken" },
  template: `
    @for (reaction of floatingReactions; track reaction.id) {
      <span
        class="emoji"
        [style.left.%]="reaction.left"
        [style.animation-duration.s]="reaction.animationDuration"
        (animationend)="remove(reaction)"
        >{{ reaction.emoji }}</span
      >
    }
  `,
  styles: `
    :host {
      position: fixed;
      z-index: calc(var(--vimo-z-float) + 1);
      inset: 0;
      overflow: hidden;
      pointer-events: none;
    }
    span {
      position: absolute;
      bottom: 100px;
      font-size: 2.5rem;
      filter: drop-shadow(0 4px 8px rgb(0 0 0 / 0.35));
      animation: floatUpAndFade linear both;
    }
    @keyframes floatUpAndFade {
      60% {
        opacity: 1;
      }
      100% {
        opacity: 0;
        translate: 0 -60vh;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      span {
        animation-name: fade;
      }
    }
    @keyframes fade {
      80% {
        opacity: 1;
      }
      100% {
        opacity: 0;
      }
    }
  `,
})
export class FloatingReactions {
  readonly panel = inject(SidePanel);
  floatingReactions: FloatingReaction[] = [];
  #reactionIdCounter = 0;

  /**
   * takeUntilDestroyed without an argument works only in an injection context, so the subscription
   * is made here.
   */
  constructor() {
    inject(RoomClient)
      .triggerFloatingReaction$.pipe(takeUntilDestroyed())
      .subscribe((emoji) => {
        // The id tells equal emojis apart. They start from 70 up to just under 90 percent and take
        // 2 to just under 3.5 seconds; a random 0.5 for both gives 80 percent and 2.75 seconds.
        const reaction = {
          id: this.#reactionIdCounter++,
          emoji,
          left: 70 + 20 * Math.random(),
          animationDuration: 2 + 1.5 * Math.random(),
        };
        this.floatingReactions = [...this.floatingReactions, reaction];
      });
  }

  /**
   * Goes by id, so others still rising stay. With reduced motion the fade ends in the same event
   * and leads here too.
   */
  remove({ id }: FloatingReaction) {
    this.floatingReactions = this.floatingReactions.filter((reaction) => reaction.id !== id);
  }
}
