import { ChangeDetectionStrategy, Component, DestroyRef, inject } from "@angular/core";

const stay = 3000;

/** A feature shows itself here once people can use it. */
const slides = [
  { drawing: "groups", caption: "Meet in groups, side by side", isOpen: true },
  { drawing: "whiteboard", caption: "Collaborate on Whiteboard", isOpen: true },
  { drawing: "trivia", caption: "Play Trivia against the clock", isOpen: true },
  { drawing: "watch party", caption: "Watch together, in step", isOpen: false },
  { drawing: "poll", caption: "Launch live Poll in meetings", isOpen: true },
  { drawing: "video", caption: "High Definition Video Meets", isOpen: true },
];

/** Shows by turns what can be done in events. It rests while the pointer or the focus is on it. */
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
  readonly slides = slides.filter(({ isOpen }) => isOpen);
  shown = 0;
  resting = matchMedia("(prefers-reduced-motion: reduce)").matches;

  constructor() {
    const timer = setInterval(() => {
      if (!this.resting) this.shown = (this.shown + 1) % this.slides.length;
    }, stay);
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
    });
  }
}
