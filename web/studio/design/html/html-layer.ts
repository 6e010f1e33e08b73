import type { Painting } from "../../mix/painting.ts";
import { clock, type Schedule, scheduleAnimationFrame } from "../../mix/schedule.ts";
import { cardOf } from "../cards/overlay-cards.ts";
import type { HtmlData } from "../stream-element.ts";
import { HtmlPicture } from "./html-picture.ts";
import type { Layout } from "./layered-picture.ts";

/** Of what is no card. */
const usualCycle = 10_000;

/** When an element is seen. */
export function scheduleOf(data: HtmlData, begin: number): Schedule {
  const { animationTiming: timing } = data;
  if (!timing) return { begin, delay: 0, cycle: Infinity, pause: 0, playOnce: false };
  const { delaySeconds = 0, cycleSeconds, repeatDelaySeconds = 0, playOnce } = timing;
  const cycle = cardOf(data)?.cycle ?? (cycleSeconds === undefined ? usualCycle : 1000 * cycleSeconds);
  return { begin, delay: 1000 * delaySeconds, cycle, pause: 1000 * repeatDelaySeconds, playOnce };
}

let made = 0;

/** An HTML element as it is shown: its picture, and where its animation is. */
export class HtmlLayer {
  readonly #onChange: () => void;
  #shown: HtmlPicture | null = null;
  /** It takes the place of the other once it has been drawn. */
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
    if (this.#schedule) this.#schedule = { ...this.#schedule, begin: clock() };
  }

  stop() {
    this.#shown?.stop();
    this.#next?.stop();
  }

  /** What there is for these data now, and its times. */
  show(data: HtmlData, layout: Layout) {
    this.#keepTime(data);
    const latest = this.#next ?? this.#shown;
    const isSame =
      latest?.source === data.html &&
      latest.layout.width === layout.width &&
      latest.layout.height === layout.height &&
      latest.layout.scale === layout.scale;
    if (!isSame) {
      this.#next?.stop();
      this.#next = new HtmlPicture(data.html, layout, this.#onChange);
    }
    if (this.#next?.isReady) {
      this.#shown?.stop();
      this.#shown = this.#next;
      this.#next = null;
    }
    const schedule = this.#schedule as Schedule;
    return { schedule, painting: this.#shown?.moving ?? this.#momentOf(this.#shown, schedule) };
  }

  /** Other words don't begin it anew, other times do. */
  #keepTime(data: HtmlData) {
    if (data === this.#data && this.#schedule) return;
    this.#data = data;
    const schedule = scheduleOf(data, this.#schedule?.begin ?? clock());
    const isSame = this.#schedule && JSON.stringify(schedule) === JSON.stringify(this.#schedule);
    this.#schedule = this.#schedule && !isSame ? { ...schedule, begin: clock() } : schedule;
  }

  #momentOf(picture: HtmlPicture | null, schedule: Schedule) {
    const image = picture?.at(scheduleAnimationFrame(schedule, clock()).elapsedMs);
    if (!image) return undefined;
    const { width, height } = image;
    const painting = this.#paintings.get(image) ?? {
      name: `html ${String(++made)}`,
      ...{ width, height },
      paint: (context) => context.drawImage(image, 0, 0),
    };
    this.#paintings.set(image, painting);
    return painting;
  }
}
