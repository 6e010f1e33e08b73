import type { Painting } from "../../mix/painting.ts";
import { pageTime, type Schedule, scheduleAnimationFrame } from "../../mix/schedule.ts";
import { cardOf } from "../cards/overlay-cards.ts";
import { type HtmlData, normalizeAnimationTiming } from "../stream-element.ts";
import { HtmlPicture } from "./html-picture.ts";
import type { Layout } from "./layered-picture.ts";

/** An element's times: its own, or else its card's. */
export function timingOf(data: HtmlData) {
  const card = cardOf(data);
  if (!card && !data.animationTiming) return null;
  const timing = normalizeAnimationTiming(data.animationTiming);
  return card ? { ...timing, cycleSeconds: card.cycle / 1000 } : timing;
}

/** When an element can be seen. */
export function scheduleOf(data: HtmlData, begin: number): Schedule {
  const timing = data.animationTiming && timingOf(data);
  if (!timing) return { begin, delay: 0, cycle: Infinity, pause: 0, playOnce: false };
  const { delaySeconds, cycleSeconds, repeatDelaySeconds, playOnce } = timing;
  return { begin, delay: 1000 * delaySeconds, cycle: 1000 * cycleSeconds, pause: 1000 * repeatDelaySeconds, playOnce };
}

let made = 0;

/** An HTML element on the stage: its picture, and how far its animation is. */
export class HtmlLayer {
  readonly #onChange: () => void;
  #shown: HtmlPicture | null = null;
  /** The picture that replaces the current one once it is drawn. */
  #next: HtmlPicture | null = null;
  #schedule: Schedule | null = null;
  #data: HtmlData | null = null;
  readonly #paintings = new WeakMap<ImageBitmap, Painting>();

  constructor(onChange: () => void) {
    this.#onChange = onChange;
  }

  get isSampled() {
    return this.#shown?.isSampled ?? false;
  }
  get isMoving() {
    return this.isSampled || !!this.#shown?.moving || (this.#schedule?.cycle ?? Infinity) < Infinity;
  }
  get layout() {
    return this.#shown?.layout;
  }

  restart() {
    if (this.#schedule) this.#schedule = { ...this.#schedule, begin: pageTime() };
  }

  stop() {
    this.#shown?.stop();
    this.#next?.stop();
  }

  /** What can be shown for these data now, with its times. */
  show(data: HtmlData, layout: Layout) {
    this.#keepTime(data);
    if (this.#next?.isReady) {
      this.#shown?.stop();
      this.#shown = this.#next;
      this.#next = null;
    }
    const latest = this.#next ?? this.#shown;
    const isSame =
      latest?.source === data.html &&
      latest.layout.width === layout.width &&
      latest.layout.height === layout.height &&
      latest.layout.scale === layout.scale;
    // One after the other, so that the user sees each typed word, and not only the last.
    if (!isSame && !this.#next?.isComing) {
      this.#next?.stop();
      this.#next = new HtmlPicture(data.html, layout, this.#onChange);
    }
    const schedule = this.#schedule as Schedule;
    return { schedule, painting: this.#shown?.moving ?? this.#momentOf(this.#shown, schedule) };
  }

  /** Begins the animation again with other times, but not with another text. */
  #keepTime(data: HtmlData) {
    if (data === this.#data && this.#schedule) return;
    this.#data = data;
    const schedule = scheduleOf(data, this.#schedule?.begin ?? pageTime());
    const isSame = this.#schedule && JSON.stringify(schedule) === JSON.stringify(this.#schedule);
    this.#schedule = this.#schedule && !isSame ? { ...schedule, begin: pageTime() } : schedule;
  }

  #momentOf(picture: HtmlPicture | null, schedule: Schedule) {
    const image = picture?.at(scheduleAnimationFrame(schedule, pageTime()).elapsedMs);
    if (!image) return undefined;
    const { width, height } = image;
    const painting = this.#paintings.get(image) ?? {
      name: `html ${String(++made)}`,
      width,
      height,
      paint: (context) => context.drawImage(image, 0, 0),
    };
    this.#paintings.set(image, painting);
    return painting;
  }
}
