/*
 * Moves through a fixed list of slides on a timer that runs as long as the component lives. Each
 * tick checks whether the carousel rests or the user prefers reduced motion, and otherwise
 * advances the index that says which slide is shown.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject } from "@angular/core";

const stay = 3000;

const slides = [
  { drawing: "groups", caption: "Meet in groups, side by side" },
  { drawing: "whiteboard", caption: "Collaborate on Whiteboard" },
  { drawing: "trivia", caption: "Play Trivia against the clock" },
  { drawing: "watch party", caption: "Watch together, in sync" },
  { drawing: "poll", caption: "Launch live Poll in meetings" },
  { drawing: "video", caption: "High Definition Video Meets" },
];

/** Shows in turn what events can do. It stops while the pointer or the focus is on it. */
@Component({
  selector: "feature-carousel",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    role: "group",
    "aria-label": "What you can do in events",
    "(mouseenter)": "resting = true",
    "(mouseleave)": "resting = false",
    "(focusin)": "resting = true",
    "(focusout)": "resting = false",
  },
  templateUrl: "./feature-carousel.html",
  styleUrl: "./feature-carousel.css",
})
export class FeatureCarousel {
  readonly slides = slides;
  shown = 0;
  resting = false;
  /**
   * Read once at creation, so a change of the system setting counts only for a carousel created
   * later.
   */
  readonly #isStill = matchMedia("(prefers-reduced-motion: reduce)").matches;

  constructor() {
    const timer = setInterval(() => {
      // The remainder leads from the last slide to the first: with six slides, 5 becomes 0.
      if (!this.resting && !this.#isStill) this.shown = (this.shown + 1) % this.slides.length;
    }, stay);
    // Without this the interval would go on and keep the destroyed component in memory.
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
    });
  }
}
