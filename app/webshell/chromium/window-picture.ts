// A window's pictures as its user sees them. FFmpeg takes them from the X display, as Chromium draws a captured page
// several times as slowly and shows a bar above it. Only for a window that isn't on the screen Chromium gives them.
import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { setTimeout as wait } from "node:timers/promises";
import { findFfmpeg } from "../../programs.ts";
import { endWithUs } from "../../run-program.ts";
import type { ChromiumWindow } from "./chromium-window.ts";
import type { SharedFile } from "./shared-file.ts";
import { type WindowSight, XDisplay } from "./x-display.ts";

interface Size {
  width: number;
  height: number;
}

/** Where the page lies in its window. */
interface Place extends Size {
  x: number;
  y: number;
}

const rate = 30;
const largest: Size = { width: 1920, height: 1080 };
const largestPicture = largest.width * largest.height * 1.5;
/** Places for pictures, as the page reads one while the next ones are written. */
const places = 3;
const lookEvery = 200;
const mostFailures = 10;

interface PictureOrder {
  window: ChromiumWindow;
  file: SharedFile;
  /** The place in the file for number, width, height and place of the newest picture. */
  at: number;
  /** In pixels of the screen. */
  page: Size;
  /** Called if no more pictures come after the first. */
  lost: (reason: unknown) => void;
}

export class WindowPicture {
  readonly #order: PictureOrder;
  readonly #first = Promise.withResolvers<void>();
  #page: Size;
  #display: XDisplay | undefined;
  #isClosed = false;
  #source: ChildProcessWithoutNullStreams | undefined;
  #isCast = false;
  #castAt = 0;
  /** What pictures are taken of now, as `#look` writes it. */
  #taken = "";
  #seen = "";
  #failures = 0;
  #count = 0;

  constructor(order: PictureOrder) {
    this.#order = order;
    this.#page = order.page;
    this.#first.promise.catch(() => {}); // told by `open`
  }

  /** Resolves with the first picture. Rejects if the display gives none. */
  async open() {
    if (!findFfmpeg()) throw new Error("There is no FFmpeg.");
    const display = (this.#display = await XDisplay.open());
    try {
      const id = await findWindow(this.#order.window, display);
      await display.keepWhole(id);
      void this.#follow(display, id);
      await this.#first.promise;
    } catch (error) {
      this.close();
      throw error;
    }
  }

  /** Takes pictures of the page's new size. */
  resize(page: Size) {
    this.#page = page;
  }

  close() {
    this.#isClosed = true;
    this.#first.reject(new Error("The window was closed."));
    this.#source?.kill("SIGKILL");
    this.#source = undefined;
    this.#display?.[Symbol.dispose]();
    void this.#setCast(false).catch(() => {}); // the window may be gone
  }

  /** Takes a picture of the page that Chromium has drawn for us. */
  async takeCast(jpeg: Buffer, number: number) {
    if (this.#isCast && this.#source?.stdin.writable) {
      this.#source.stdin.write(
        `--picture\r\nContent-type: image/jpeg\r\nContent-length: ${String(jpeg.length)}\r\n\r\n`,
      );
      this.#source.stdin.write(jpeg);
      this.#source.stdin.write("\r\n");
    }
    this.#castAt = Math.max(Date.now(), this.#castAt + 1000 / rate);
    await wait(this.#castAt - Date.now()); // Chromium gives the next one afterwards
    await this.#order.window.command("Page.screencastFrameAck", { sessionId: number });
  }

  /** Follows the window while it changes its size, is minimised and comes back. */
  async #follow(display: XDisplay, id: number) {
    try {
      while (!this.#isClosed) {
        await this.#look(id, await display.look(id));
        await wait(lookEvery);
      }
    } catch (error) {
      this.#fail(error);
    }
  }

  #fail(error: unknown) {
    this.#first.reject(error);
    if (this.#count && !this.#isClosed) this.#order.lost(error);
    this.close();
  }

  async #look(id: number, sight: WindowSight) {
    const place = sight.isShown ? placeOf(this.#page, sight) : null;
    const wanted = JSON.stringify([place, this.#page]);
    const isSettled = !this.#taken || wanted === this.#seen; // not in the middle of a change
    this.#seen = wanted;
    if (!isSettled || (this.#source && wanted === this.#taken)) return;
    if (this.#failures > mostFailures) throw new Error("FFmpeg takes no pictures of the window.");
    this.#taken = wanted;
    this.#take(place ? grabbing(id, place) : castPictures, fitting(place ?? this.#page));
    await this.#setCast(!place);
  }

  #take(input: string[], { width, height }: Size) {
    const scale = `scale=${String(width)}:${String(height)}:flags=bilinear:out_color_matrix=bt709:out_range=tv`;
    const made = ["-vf", `${scale},format=yuv420p`, "-f", "rawvideo", "-flush_packets", "1", "pipe:1"];
    this.#source?.kill("SIGKILL");
    const source = endWithUs(spawn(findFfmpeg() ?? "", ["-loglevel", "error", ...input, ...made]));
    this.#source = source;
    const length = width * height * 1.5;
    let written = 0;
    const take = (data: Buffer) => {
      for (let rest = data; rest.length;) {
        const part = rest.subarray(0, length - written);
        rest = rest.subarray(part.length);
        const at = this.#order.at + headLength + (this.#count % places) * largestPicture;
        this.#order.file.write(part, at + written);
        written = (written + part.length) % length;
        if (!written) this.#show(width, height, at);
      }
    };
    source.stdout.on("data", (data: Buffer) => {
      try {
        if (source === this.#source) take(data);
      } catch (error) {
        this.#fail(error); // the disk is full
      }
    });
    source.stdin.on("error", () => {}); // told by the end
    const ended = () => {
      if (source !== this.#source) return;
      this.#source = undefined; // as when the window became smaller, and the next look starts another one
      this.#failures++;
    };
    source.on("error", ended).on("close", ended);
  }

  #show(width: number, height: number, at: number) {
    const head = Uint32Array.of(++this.#count, width, height, at);
    this.#order.file.write(new Uint8Array(head.buffer), this.#order.at);
    this.#failures = 0;
    this.#first.resolve();
  }

  /** Lets Chromium draw the page, which needs to be told that it is seen while it isn't. */
  async #setCast(isOn: boolean) {
    if (isOn === this.#isCast) return;
    this.#isCast = isOn;
    const { window } = this.#order;
    await window.command("Emulation.setFocusEmulationEnabled", { enabled: isOn });
    if (isOn) await window.command("Page.startScreencast", { format: "jpeg", quality: 85 });
    else await window.command("Page.stopScreencast");
  }
}

const headLength = 16;
const castPictures = "-f mpjpeg -threads 1 -probesize 32 -analyzeduration 0 -i pipe:0".split(" ");

function grabbing(window: number, { x, y, width, height }: Place) {
  const size = `${String(width)}x${String(height)}`;
  const part = ["-grab_x", String(x), "-grab_y", String(y), "-video_size", size];
  const source = ["-window_id", String(window), "-i", process.env.DISPLAY ?? ""];
  return ["-f", "x11grab", "-framerate", String(rate), ...part, ...source];
}

/** Where the page lies in its window, to which Chromium may add a title, a border and shadows. */
export function placeOf(page: Size, { width, height, shadows }: WindowSight): Place {
  const [innerWidth, innerHeight] = [width - shadows.left - shadows.right, height - shadows.top - shadows.bottom];
  const size = { width: Math.min(page.width, innerWidth) & ~1, height: Math.min(page.height, innerHeight) & ~1 };
  const border = Math.max(0, innerWidth - page.width) >> 1;
  const above = Math.max(0, innerHeight - page.height - border);
  return { ...size, x: shadows.left + border, y: shadows.top + above };
}

function fitting({ width, height }: Size): Size {
  const scale = Math.min(1, largest.width / width, largest.height / height);
  return { width: Math.floor((width * scale) / 2) * 2, height: Math.floor((height * scale) / 2) * 2 };
}

/** Whether FFmpeg can take pictures of the window. */
export async function canTakePicture(window: ChromiumWindow) {
  if (!findFfmpeg()) return false;
  try {
    using display = await XDisplay.open();
    await findWindow(window, display);
    return true;
  } catch {
    return false;
  }
}

const known = new WeakMap<ChromiumWindow, number>();

/** Finds a page's window by an invisible mark that its title has for a moment, as the display knows no pages. */
async function findWindow(window: ChromiumWindow, display: XDisplay) {
  const before = known.get(window);
  if (before) return before;
  const mark = "\u200b".repeat(++marks);
  const title = await window.evaluate<string>(`document.title += ${JSON.stringify(mark)}`);
  try {
    for (let turn = 0; turn < 20; turn++) {
      const id = await display.findWindow(title);
      if (id) {
        known.set(window, id);
        return id;
      }
      await wait(25);
    }
  } finally {
    await window.evaluate(`document.title = document.title.replace(/\\u200b+$/, "")`);
  }
  throw new Error("The window is not on the X display.");
}
let marks = 0;
