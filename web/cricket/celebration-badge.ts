/*
 * Lays a round badge over a clip while `celebrationOf` finds something to celebrate at the current
 * position. The badge takes no clicks, so the film's controls beneath stay within reach. Its parts
 * are sized in `cqi`, by the width of the host: at 150px the mark is 96px high.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { celebrationOf } from "./celebration.ts";

/** A four, a six or a wicket, celebrated over the clip that shows it. */
@Component({
  selector: "celebration-badge",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    @if (mark; as mark) {
      <span [class.wicket]="mark === 'W'">{{ mark }}</span>
    }
  `,
  styles: `
    :host {
      position: absolute;
      top: 4%;
      right: 4%;
      width: min(22%, 150px);
      aspect-ratio: 1;
      container-type: inline-size;
      pointer-events: none;
    }
    span {
      display: grid;
      place-items: center;
      height: 100%;
      border-radius: 50%;
      background: radial-gradient(circle at 35% 30%, #ffe48a, #f7b52e 70%);
      box-shadow:
        0 0 0 6cqi rgb(247 181 46 / 0.35),
        0 0 24cqi rgb(247 181 46 / 0.5);
      color: #221803;
      font: 800 64cqi/1 var(--vimo-font);
      rotate: -8deg;
      animation: land 500ms cubic-bezier(0.2, 1.6, 0.4, 1);
    }
    .wicket {
      background: radial-gradient(circle at 35% 30%, #ff9a8b, #dc2f3c 70%);
      box-shadow:
        0 0 0 6cqi rgb(220 47 60 / 0.35),
        0 0 24cqi rgb(220 47 60 / 0.5);
      color: #fff;
    }
    @keyframes land {
      from {
        opacity: 0;
        scale: 0.3;
        rotate: -40deg;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      span {
        animation: none;
      }
    }
  `,
})
export class CelebrationBadge {
  @Input({ required: true }) kind = "";
  @Input({ required: true }) position = 0;
  @Input({ required: true }) length = 0;

  /**
   * Worked out anew at each check. A "four" at 20.9 s of 60 is 0.9 s into its second moment and
   * gives "4"; at 23 s it gives null. Null removes the span, so the next mark makes a new one and
   * the animation plays again.
   */
  get mark() {
    return celebrationOf(this.kind, this.position, this.length);
  }
}
