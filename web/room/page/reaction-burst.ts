/*
 * Turns a rush of equal reactions into emoji that float up the screen. Reactions from the room
 * client are counted over a short sliding window, and once enough are alike the window is emptied
 * and a group of particles joins the list. The template draws a span for each particle, and the
 * end of its animation takes that particle out again.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { RoomClient } from "../room-client.ts";

/** Reactions of one kind that count as applause, if they come within `moment` milliseconds. */
const crowd = 3;
const moment = 1000;
const particles = 8;

interface Particle {
  emoji: string;
  left: number;
  size: number;
  delay: number;
}

/** When many people react in the same way at once, this rises over what they look at. */
@Component({
  selector: "reaction-burst",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "aria-hidden": "true" },
  template: `
    @for (one of rising; track one) {
      <span
        class="emoji"
        [style.left.%]="one.left"
        [style.font-size.px]="one.size"
        [style.animation-delay.s]="one.delay"
        (animationend)="end(one)"
        >{{ one.emoji }}</span
      >
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      overflow: hidden;
      container-type: size;
      pointer-events: none;
    }
    span {
      position: absolute;
      bottom: 20px;
      opacity: 0;
      animation: rise 4.2s ease-out;
    }
    @keyframes rise {
      10%,
      70% {
        opacity: 1;
      }
      100% {
        opacity: 0;
        translate: 0 calc(30px - 100cqh);
      }
    }
    /* Who wants nothing to fly has seen each of them already. */
    @media (prefers-reduced-motion: reduce) {
      span {
        animation-name: none-seen;
      }
    }
    @keyframes none-seen {
      to {
        opacity: 0;
      }
    }
  `,
})
export class ReactionBurst {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  rising: Particle[] = [];
  #recent: { emoji: string; at: number }[] = [];

  constructor() {
    inject(RoomClient)
      .triggerFloatingReaction$.pipe(takeUntilDestroyed())
      .subscribe((emoji) => this.#count(emoji));
  }

  /**
   * Called when a span's animation ends. With reduced motion the styles put in an invisible
   * animation instead of none, because without one this event wouldn't come and the list would
   * only grow.
   */
  end(particle: Particle) {
    this.rising = this.rising.filter((one) => one !== particle);
  }

  #count(emoji: string) {
    const now = performance.now();
    // An entry exactly 1000 ms old is dropped. Equal reactions at 0, 400 and 900 ms make a burst,
    // but at 0, 400 and 1000 ms only two still count.
    this.#recent = [...this.#recent.filter(({ at }) => now - at < moment), { emoji, at: now }];
    if (this.#recent.filter((one) => one.emoji === emoji).length < crowd) return;
    // Forgets all kinds, so a fourth equal reaction starts again at one instead of setting off
    // another burst.
    this.#recent = [];
    // `offsetParent` is null while this element or one around it has `display: none`. The test
    // relies on the host's absolute position, as a fixed one would give null too.
    const isSeen = this.#element.offsetParent !== null;
    if (isSeen) this.spawnReactionParticles(emoji); // hidden, they would wait and then rise all at once
  }

  spawnReactionParticles(emoji: string) {
    // Positions spread from 63% to 85% of the width, and sizes from 30 to 48 px. Delays run from 0
    // to 1.54 s, so with 4.2 s of animation the last one ends after about 5.7 s.
    const burst = Array.from({ length: particles }, (_, index) => ({
      emoji,
      left: 74 + (Math.random() - 0.5) * 22,
      size: 30 + 18 * Math.random(),
      delay: 0.22 * index,
    }));
    this.rising = [...this.rising, ...burst];
  }
}
