/*
 * Shows animated HTML by drawing the whole document anew for one moment after another. `samplesOf`
 * reads the computed animations of a laid-out document into plain data: numbered markup, delays,
 * and when the motion ends or repeats. `SampledPicture` works from that data: `at` turns elapsed
 * milliseconds into a moment's number, returns the newest bitmap without waiting, and may start a
 * drawing if none is running. That drawing adds styles to the markup that hold the animations
 * still, and calls `onChange` when it is over.
 */
import { markupOf } from "../../../core/markup/markup-of.ts";
import { commonMultiple } from "./css-tracks.ts";
import type { Layout } from "./layered-picture.ts";
import { svgPicture } from "./svg-picture.ts";

const marker = "data-moving";
const fastest = 1000 / 30;
const slow = 1000 / 15;
/** Drawings after which it is known how long a picture takes. */
const trials = 6;
const longestDrawing = 28;
const longestLoop = 20_000;
const mostBytes = 64 * 1024 * 1024;

/** A box with animations, by the name that a style sheet can use. */
interface MovingBox {
  selector: string;
  /** In seconds. */
  delays: { delay: number; isPaused: boolean }[];
}
interface Samples {
  markup: string;
  boxes: readonly MovingBox[];
  /**
   * In milliseconds, like `loop` and `prefix`. Infinity if something repeats without end, 0 if
   * nothing moves.
   */
  end: number;
  /** 0 if it doesn't repeat soon. */
  loop: number;
  /**
   * From here on the picture can repeat, as endless animations have begun and finite ones have
   * ended.
   */
  prefix: number;
}

export const stillSamples = (page: Document): Samples => ({
  markup: markupOf(page.documentElement),
  boxes: [],
  end: 0,
  loop: 0,
  prefix: 0,
});

/** The document without its animations, as many begin with nothing to see. */
export function samplesAtRest(page: Document) {
  const style = page.createElement("style");
  style.textContent = "*, ::before, ::after { animation: none !important; }";
  page.head.append(style);
  return stillSamples(page);
}

/** Finds everything that moves in a document. */
export function samplesOf(page: Document): Samples {
  const boxes: MovingBox[] = [];
  const copy = page.documentElement.cloneNode(true) as HTMLElement;
  // `querySelectorAll` leaves out the element it is called on, so the copy's root is put first to
  // keep both lists in step. Styles are read from the original, as a detached copy has no computed
  // ones.
  const copies = [copy, ...copy.querySelectorAll<HTMLElement>("*")];
  let [end, lastEnd, prefix, loop] = [0, 0, 0, 0];
  for (const [at, element] of [...page.querySelectorAll("*")].entries()) {
    copies[at]?.setAttribute(marker, String(at));
    for (const part of ["", "::before", "::after"]) {
      const style = getComputedStyle(element, part || null);
      if (part && ["", "none", "normal"].includes(style.content)) continue;
      const list = (value: string) => value.split(",").map((item) => item.trim());
      const names = list(style.animationName);
      if (names.every((name) => name === "none")) continue;
      // CSS repeats a shorter list: with three names and delays of `1s, 2s`, the third name gets 1
      // s.
      const of = (value: string, index: number) => {
        const items = list(value);
        return items[index % items.length] ?? "";
      };
      const delays = names.map((name, index) => {
        const delay = parseFloat(of(style.animationDelay, index));
        const isPaused = of(style.animationPlayState, index) === "paused";
        const duration = parseFloat(of(style.animationDuration, index)) || 0;
        const count = of(style.animationIterationCount, index);
        const alternates = of(style.animationDirection, index).startsWith("alternate");
        if (name !== "none" && !isPaused && duration) {
          if (count === "infinite") {
            end = Infinity;
            prefix = Math.max(prefix, 1000 * delay);
            // An alternating animation repeats after two runs, so 1.5 s gives 3000 ms. Beside
            // another of 2000 ms, both are back at their start after 6000 ms.
            const period = Math.max(1, Math.round(1000 * duration * (alternates ? 2 : 1)));
            loop = commonMultiple(loop, period);
          } else lastEnd = Math.max(lastEnd, 1000 * (delay + duration * Number(count)));
        }
        // Entries for `none` stay in the list, since delays belong to names by their position.
        return { delay, isPaused };
      });
      // An inline `!important` delay would win over the style sheet of `#markupAt`.
      if (!part) copies[at]?.style.removeProperty("animation-delay");
      boxes.push({ selector: `[${marker}="${String(at)}"]${part}`, delays });
    }
  }
  for (const meta of copy.querySelectorAll("meta")) meta.remove();
  return {
    markup: markupOf(copy),
    boxes,
    end: Math.max(end, lastEnd),
    prefix: Math.max(prefix, lastEnd),
    loop: end === Infinity && loop <= longestLoop ? loop : 0,
  };
}

/** A picture that is drawn for each moment, because it can't be taken apart. */
export class SampledPicture {
  readonly #samples: Samples;
  readonly #layout: Layout;
  readonly #onChange: () => void;
  readonly #kept = new Map<number, ImageBitmap>();
  shown: ImageBitmap | null = null;
  /** Whether not even the first picture could be drawn, so that it isn't tried again. */
  hasFailed = false;
  #shownMoment = -1;
  #isDrawing = false;
  #step = fastest;
  #times: number[] = [];
  #keeps = false;

  constructor(samples: Samples, layout: Layout, onChange: () => void) {
    this.#samples = samples;
    this.#layout = layout;
    this.#onChange = onChange;
  }

  get isMoving() {
    return this.#samples.end > 0;
  }

  /** The newest picture. A later one is drawn meanwhile. */
  at(elapsed: number) {
    const { end, loop, prefix } = this.#samples;
    // With a prefix of 500 and a loop of 2000, 5000 ms becomes 500 + 4500 % 2000 = 1000.
    const within = loop && elapsed > prefix ? prefix + ((elapsed - prefix) % loop) : elapsed;
    // Rounding up gives the final state a moment of its own: an end of 1010 ms at 30 a second is
    // moment 31, which `#draw` limits to 1010 ms.
    const moment = within < end ? Math.floor(within / this.#step) : Math.ceil(end / this.#step);
    const kept = this.#kept.get(moment);
    if (kept) this.shown = kept;
    else if (!this.#isDrawing && !this.hasFailed && moment !== this.#shownMoment) void this.#draw(moment);
    return this.shown;
  }

  async #draw(moment: number) {
    this.#isDrawing = true;
    this.#shownMoment = moment;
    const { width, height, scale } = this.#layout;
    const layout = { width: width / scale, height: height / scale };
    const begun = performance.now();
    const step = this.#step;
    try {
      const markup = this.#markupAt(Math.min(moment * step, this.#samples.end));
      const view = { x: 0, y: 0, w: layout.width, h: layout.height };
      this.shown = await svgPicture({ markup, layout, view, width, height });
      if (this.#keeps && step === this.#step) this.#kept.set(moment, this.shown);
      this.#learn(performance.now() - begun);
    } catch (error) {
      console.warn("An HTML layer can't be drawn", error);
      // A later failure leaves the last good picture in place, and another moment can still be
      // drawn.
      this.hasFailed = !this.shown;
    }
    // Must come before `onChange`, so that a call of `at` from there can begin the next drawing.
    this.#isDrawing = false;
    this.#onChange();
  }

  /** The document with its animations stopped after so many milliseconds. */
  #markupAt(elapsed: number) {
    const { markup, boxes } = this.#samples;
    if (!boxes.length) return markup;
    const isOnly = ":not(#_)".repeat(8); // so that it overrides the document's own styles
    const rules = boxes.map(({ selector, delays }) => {
      // A pseudo-element has to stay at the end of its selector, so `isOnly` goes in before it.
      const [, element, part = ""] = /^(.*?)(::\w+)?$/.exec(selector) ?? [];
      // A delay of 2 s becomes 1.5 s after 500 ms, and -1 s after 3000 ms, which is one second
      // into the animation. A paused one doesn't advance.
      const shifted = delays.map(({ delay, isPaused }) => `${String(isPaused ? delay : delay - elapsed / 1000)}s`);
      return `${element ?? ""}${isOnly}${part} { animation-play-state: paused !important; animation-delay: ${shifted.join()} !important; }`;
    });
    return markup.replace("</head>", () => `<style>${rules.join("")}</style></head>`);
  }

  /** Draws slow pictures less often, and keeps those that soon repeat. */
  #learn(time: number) {
    if (this.#times.length >= trials) return;
    this.#times.push(time);
    if (this.#times.length < trials) return;
    const median = [...this.#times].sort((one, other) => one - other)[trials / 2] ?? 0;
    if (median > longestDrawing) this.#step = slow;
    const { width, height } = this.#layout;
    const { loop } = this.#samples;
    // Counts four bytes for each pixel: a loop of 2000 ms at 30 a second has 60 pictures, which at
    // 640 × 360 take about 55 million bytes and are kept.
    this.#keeps = loop > 0 && Math.ceil(loop / this.#step) * width * height * 4 <= mostBytes;
  }
}
