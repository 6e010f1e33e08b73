// Decides which source answers a page's display capture. Chromium takes the screen that its start flag names; a chosen
// window gets that name for the moment in which Chromium looks for it.
import type { CaptureSource } from "../../../protocol/bridge.ts";
import { findFfmpeg } from "../../programs.ts";
import { runProgram } from "../../run-program.ts";
import { type AppWindow, ownPage } from "../web-shell.ts";

export const chosenName = "Entire screen";
const choiceLifetime = 60_000;
const screenId = "screen:0";

/**
 * A string is a source id as listSources gives it, such as "screen:0" or "window:0x1c00007".
 */
export type Capture = string | typeof ownPage;

export class DisplayCapture {
  readonly #hasScreen: boolean;
  /**
   * Keyed weakly, so an unused choice does not keep its window in memory.
   */
  readonly #choices = new WeakMap<AppWindow, { capture: Capture; at: number }>();
  readonly #restore = new WeakMap<AppWindow, () => Promise<unknown>>();

  constructor(hasScreen: boolean) {
    this.#hasScreen = hasScreen;
  }

  /**
   * A newer choice replaces the window's earlier one and starts its lifetime anew.
   */
  choose(window: AppWindow, capture: Capture) {
    this.#choices.set(window, { capture, at: Date.now() });
  }

  /** Returns the options that lead the page's request to the chosen source. */
  async begin(window: AppWindow) {
    const choice = this.#choices.get(window);
    // Removed before any check, so a choice serves one request even if that request fails.
    this.#choices.delete(window);
    // A choice 59,999 ms old still counts; at 60,000 ms it has expired.
    if (!choice || Date.now() - choice.at >= choiceLifetime) throw new Error("Nothing was chosen to be shown.");
    const { capture } = choice;
    if (capture === ownPage) return { preferCurrentTab: true, selfBrowserSurface: "include" };
    if (!this.#hasScreen) throw new Error("There is no screen to share.");
    if (capture === screenId) return { preferCurrentTab: false, monitorTypeSurfaces: "include" };
    const [, id] = /^window:(0x[0-9a-f]+)$/.exec(capture) ?? [];
    // Any failure to read or set the names ends in the same error as an id of the wrong form.
    const restore = id && (await lendName(id).catch(() => null));
    if (!restore) throw new Error("This window was closed. Choose another one.");
    // The window bears the lent name from here until end is called, so each successful begin needs
    // its end.
    this.#restore.set(window, restore);
    return { preferCurrentTab: false, monitorTypeSurfaces: "exclude", selfBrowserSurface: "exclude" };
  }

  /**
   * Does nothing if begin lent no name, as for the screen or the page itself.
   */
  async end(window: AppWindow) {
    await this.#restore.get(window)?.();
    this.#restore.delete(window);
  }

  async listSources(): Promise<CaptureSource[]> {
    if (!this.#hasScreen) return [];
    // If the windows can't be listed, the screen is still offered.
    const windows = await listWindows().catch(() => []);
    const sources = [{ id: screenId, name: chosenName, type: "screen" as const }, ...windows];
    return Promise.all(sources.map(async (source) => ({ ...source, thumbnail: await picture(source.id) })));
  }
}

async function listWindows() {
  const list = await runProgram("xprop", ["-root", "_NET_CLIENT_LIST"]);
  // Takes each hexadecimal id out of the printed list: "0x1c00007, 0x2200003" gives two. No match
  // gives an empty list.
  const ids = list.toString().match(/0x[0-9a-f]+/g) ?? [];
  const windows = await Promise.all(
    ids.map(async (id) => ({
      id: `window:${id}`,
      name: await shownName(id).catch(() => ""), // it has vanished meanwhile
      type: "window" as const,
    })),
  );
  // Drops windows with an empty name, which also stands for those that are hidden or could not be
  // read.
  return windows.filter(({ name }) => name);
}

/** The name of a window. Throws if it is minimized, as there is no picture to share. */
async function shownName(id: string) {
  const { _NET_WM_NAME, WM_NAME } = await readNames(id);
  const state = await runProgram("xprop", ["-id", id, "_NET_WM_STATE"]);
  // WM_NAME is used only if _NET_WM_NAME is absent from what readNames returns.
  return state.includes("_NET_WM_STATE_HIDDEN") ? "" : (_NET_WM_NAME ?? WM_NAME ?? "");
}

const nameProperties = ["_NET_WM_NAME", "WM_NAME"] as const;

async function readNames(id: string) {
  const text = (await runProgram("xprop", ["-id", id, "-notype", ...nameProperties])).toString();
  const names: Partial<Record<(typeof nameProperties)[number], string>> = {};
  for (const property of nameProperties) {
    // The anchor at the line's start keeps WM_NAME from matching inside the _NET_WM_NAME line. A
    // property that is not set has no quoted value and stays out of the result.
    const quoted = new RegExp(`^${property} = (".*")$`, "m").exec(text)?.[1];
    // Strips the outer quotes, then the backslashes before escaped characters: "Say \"hi\""
    // becomes Say "hi".
    if (quoted) names[property] = quoted.slice(1, -1).replace(/\\(.)/g, "$1");
  }
  return names;
}

async function lendName(id: string) {
  // Must be read before the names are overwritten, as the returned function restores from this
  // copy.
  const names = await readNames(id);
  const setNames = (name: (property: (typeof nameProperties)[number]) => string | undefined) =>
    Promise.all(
      nameProperties.map(async (property) => {
        const value = name(property);
        const format = property === "WM_NAME" ? "8s" : "8u";
        // Without a value the property is removed, so a window that had only one of the two names
        // does not keep the lent one in the other.
        const change = value ? ["-f", property, format, "-set", property, value] : ["-remove", property];
        await runProgram("xprop", ["-id", id, ...change]);
      }),
    );
  await setNames(() => chosenName);
  // Failure is ignored, since the window may have closed in the meantime; end can then still
  // forget it.
  return () => setNames((property) => names[property]).catch(() => {});
}

/** The source's picture, or "" if the system gives none, as without an X display. */
async function picture(id: string) {
  const ffmpeg = findFfmpeg();
  const display = process.env.DISPLAY;
  if (!ffmpeg || !display) return "";
  // Number turns the hexadecimal id into decimal: "window:0x1c00007" becomes 29360135. For the
  // screen no window is named, so the whole display is grabbed.
  const window = id === screenId ? [] : ["-window_id", String(Number(id.replace("window:", "")))];
  // Fits the picture within 440 by 260 and keeps its proportions: 1920 by 1080 is bound by the
  // width and comes out about 248 high.
  const size = "scale=440:260:force_original_aspect_ratio=decrease";
  const grab = ["-f", "x11grab", "-draw_mouse", "0", ...window, "-i", display, "-frames:v", "1", "-vf", size];
  return runProgram(ffmpeg, ["-loglevel", "error", ...grab, "-f", "mjpeg", "-"])
    .then((jpeg) => `data:image/jpeg;base64,${jpeg.toString("base64")}`)
    .catch(() => "");
}
