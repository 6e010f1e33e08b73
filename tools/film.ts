/*
 * Makes a video of a page from screenshots rather than a live recording. `show` stores a captioned
 * picture, while `press` and `drag` act on the real page and note on the latest shot where the
 * pointer goes. `save` then draws the stills and the pointer in a browser, and ffmpeg joins them
 * and moves the pointer by formula. A picture has to come before the first press or drag, and
 * another after it to show what it did.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser, Locator, Page } from "@playwright/test";
import { fontFace } from "./figtree.ts";

const rate = 25;
/** Seconds in which the pointer moves, and in which it presses. */
const [glide, press] = [0.8, 0.3];
const pointerSize = 64;

interface Place {
  x: number;
  y: number;
}
/**
 * Without a target the still lasts `seconds`; with one, glide and press come on top: 2.2 + 0.8 +
 * 0.3 = 3.3 seconds.
 */
interface Shot {
  picture: Buffer;
  caption: string;
  seconds: number;
  /** Where the pointer goes before the next picture. */
  target?: Place;
}

/**
 * Films a page as still pictures with a pointer that moves between them. What is slow on this machine takes no time in
 * the film, and the file stays small.
 */
export class Film {
  readonly #page: Page;
  readonly #size: { width: number; height: number };
  readonly #scale: number;
  readonly #shots: Shot[] = [];

  constructor(page: Page, scale: number) {
    this.#page = page;
    this.#size = page.viewportSize() ?? { width: 1280, height: 720 };
    this.#scale = scale;
  }

  /** Adds the page as it is now, with a line of text below it. */
  async show(caption: string, seconds = 2.2) {
    await this.#page.waitForTimeout(500); // what moves comes to rest
    this.#shots.push({ picture: await this.#page.screenshot(), caption, seconds });
  }

  async press(target: Locator) {
    await this.#pointAt(target);
    await target.click();
  }

  async drag(from: Locator, to: Locator) {
    await this.#pointAt(from);
    // The same picture again with no rest, so it lasts just the second glide and press, 1.1
    // seconds. This copy gets the target at `to`, while the shot before keeps the one at `from`.
    this.#shots.push({ ...this.#last, seconds: 0 });
    await this.#pointAt(to);
    await from.hover();
    await this.#page.mouse.down();
    // What is being dragged may cover the goal, so Playwright's check for that is skipped.
    await to.hover({ force: true });
    await this.#page.mouse.up();
  }

  async #pointAt(target: Locator) {
    await target.scrollIntoViewIfNeeded();
    const box = await target.boundingBox();
    // The centre, in the viewport's pixels. An element that isn't visible has no box, and the shot
    // then keeps the target it had.
    if (box) this.#last.target = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  }

  get #last() {
    const shot = this.#shots.at(-1);
    if (!shot) throw new Error("The film begins with a picture");
    return shot;
  }

  /** Writes the film. The filmed page may be closed by then. */
  async save(browser: Browser, file: string) {
    const folder = mkdtempSync(join(tmpdir(), "vimo-film-"));
    try {
      await this.#drawStills(browser, folder);
      this.#encode(folder, file);
    } finally {
      rmSync(folder, { recursive: true });
    }
  }

  async #drawStills(browser: Browser, folder: string) {
    const { width, height } = this.#size;
    // Captions wrap more on narrow pages: four lines of 21 × 1.25 pixels take 105 of 116, two of
    // 26 × 1.25 take 65 of 76.
    const band = width < 600 ? 116 : 76;
    const viewport = { width, height: height + band };
    const stage = await browser.newPage({ viewport, deviceScaleFactor: this.#scale });
    for (const [index, { picture, caption }] of this.#shots.entries()) {
      await stage.setContent(`
        <style>${fontFace()}</style>
        <body style="margin: 0; background: #1a1333; color: #fff; font: 600 ${width < 600 ? "21" : "26"}px/1.25 Figtree, system-ui">
        <img src="data:image/png;base64,${picture.toString("base64")}" style="display: block; width: 100%">
        <p style="display: grid; place-content: center; height: ${String(band)}px; margin: 0; padding: 0 16px; text-align: center">${caption}</p>`);
      await stage.evaluate("document.fonts.ready");
      await stage.screenshot({ path: join(folder, `${String(index)}.png`) });
    }
    // The pointer's tip is at 32, 32, the middle of this square, which is why `#encode` shifts by
    // half its size.
    const clip = { x: 0, y: 0, width: pointerSize, height: pointerSize };
    for (const [name, ring] of [
      ["pointer", ""],
      ["press", '<circle cx="32" cy="32" r="27" fill="#7c5cff55" stroke="#7c5cff" stroke-width="4"/>'],
    ] as const) {
      await stage.setContent(`<body style="margin: 0"><svg width="64" height="64">${ring}
        <path d="M32 32v25l7-6 5 11 5-2-5-11 10-1z" fill="#fff" stroke="#1a1333" stroke-width="2"/></svg>`);
      await stage.screenshot({ path: join(folder, `${name}.png`), clip, omitBackground: true });
    }
    await stage.close();
  }

  /** Joins the stills, each for its time, with the pointer above, which looks different while it presses. */
  #encode(folder: string, file: string) {
    const inputs: string[] = [];
    const filters: string[] = [];
    let pointer: Place = { x: this.#size.width * 0.6, y: this.#size.height * 0.7 };
    for (const [index, { seconds, target = pointer }] of this.#shots.entries()) {
      // Compares objects, not coordinates: a shot without a target gets `pointer` itself and
      // rests, while a second press on the same spot still gets its time.
      const isMoving = target !== pointer;
      const length = String(seconds + (isMoving ? glide + press : 0));
      inputs.push("-loop", "1", "-framerate", String(rate), "-t", length, "-i", join(folder, `${String(index)}.png`));
      // st keeps the progress p, from 0 to 1, and times 0 adds nothing itself. The rest is p²(3 −
      // 2p): after a quarter of the time the pointer has gone 0.16 of the way, after half of it,
      // half.
      const way = `st(0,clip((t-${String(seconds)})/${String(glide)},0,1))*0+ld(0)*ld(0)*(3-2*ld(0))`; // slow at both ends
      const along = (from: number, to: number) => {
        // At scale 1, going from 768 to 400 gives a start of 736.0 and a distance of -368.0.
        const [start, distance] = [from - pointerSize / 2, to - from].map((value) => (value * this.#scale).toFixed(1));
        return `'${String(start)}+${String(distance)}*(${way})'`;
      };
      const place = `x=${along(pointer.x, target.x)}:y=${along(pointer.y, target.y)}`;
      // Without a target the press would begin after a million seconds, so it never shows.
      const pressing = `gte(t,${String(isMoving ? seconds + glide : 1e6)})`;
      const [still, moved, pressed] = [`[${String(index)}:v]`, `[m${String(index)}]`, `[p${String(index)}]`];
      filters.push(
        `movie=${join(folder, "pointer.png")}[a${String(index)}]`,
        `movie=${join(folder, "press.png")}[b${String(index)}]`,
        `${still}[a${String(index)}]overlay=${place}:enable='not(${pressing})'${moved}`,
        `${moved}[b${String(index)}]overlay=${place}:enable='${pressing}'${pressed}`,
      );
      pointer = target;
    }
    const all = this.#shots.map((_, index) => `[p${String(index)}]`).join("");
    // The stills join in the order of the shots, each with its own time from 0.
    filters.push(`${all}concat=n=${String(this.#shots.length)},format=yuv420p[film]`);
    const encoder = [
      "-c:v",
      "libx264",
      "-crf",
      "25",
      "-tune",
      "stillimage",
      "-threads",
      "2",
      "-movflags",
      "+faststart",
    ];
    const output = ["-filter_complex", filters.join(";"), "-map", "[film]", ...encoder, file];
    execFileSync("ffmpeg", ["-y", "-loglevel", "error", ...inputs, ...output], { stdio: "inherit" });
  }
}
