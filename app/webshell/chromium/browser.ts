// The Chromium process: how it is found, started and addressed.
import { spawn, type ChildProcess } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { desktopOrigin } from "../../../protocol/page-policy.ts";
import { findChromium, toolbarPages } from "../../programs.ts";
import { DevTools } from "./devtools.ts";
import { chosenName } from "./display-capture.ts";

export interface BrowserSettings {
  profile: string;
  /** Whether there is no screen, as in tests. */
  headless: boolean;
  extraFlags: string[];
}

export const pageHost = new URL(desktopOrigin).host;

export class Browser {
  readonly devtools: DevTools;
  /** Resolves with the reason, as far as Chromium gave one. */
  readonly ended: Promise<string>;
  readonly #process: ChildProcess;
  readonly #settings: BrowserSettings;
  readonly #program: string;

  constructor(settings: BrowserSettings, port: number, firstAddress: string) {
    this.#settings = settings;
    this.#program = findChromium();
    const flags = [
      "--remote-debugging-pipe",
      // Chromium refuses schemes that it doesn't know, so the page has an address of its own that leads to us. Its
      // other ports lead nowhere, as whoever listens there would be sent our cookie.
      `--host-resolver-rules=MAP ${pageHost}:80 127.0.0.1:${port}, MAP ${pageHost} ~NOTFOUND`,
      ...quietFlags,
      ...(process.platform === "darwin" ? ["-AppleLanguages", "(en-US)"] : []), // Macs ignore --lang
      ...windowPlace(readPreferences(settings.profile)),
      ...settings.extraFlags,
      ...(settings.headless ? ["--headless", "--disable-gpu"] : []),
    ];
    const child = spawn(this.#program, [...flags, ...this.#windowFlags(firstAddress)], {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      cwd: dirname(this.#program),
    });
    this.#process = child;
    this.devtools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
    let words = "";
    child.stderr?.on("data", (more: Buffer) => (words = (words + more.toString()).slice(-1000)));
    this.ended = new Promise((ended) => {
      const end = (lastWords = lastLines(words)) => {
        const reason = `Chromium has ended. ${lastWords}`.trim();
        this.devtools.end(reason);
        ended(reason);
      };
      child.on("close", () => end());
      child.on("exit", () => setTimeout(end, 500)); // its helpers may outlive it
      child.on("error", ({ message }) => end(message));
    });
  }

  async openWindow(address: string) {
    if (this.#settings.headless) {
      await this.devtools.send("Target.createTarget", { url: address, newWindow: true });
      return;
    }
    // Another start on the same profile hands its address to the running browser.
    spawn(this.#program, this.#windowFlags(address), { stdio: "ignore" }).on("error", () => {});
  }

  async quit() {
    const patience = setTimeout(() => this.#process.kill("SIGKILL"), 5000);
    await this.devtools.send("Browser.close").catch(() => {});
    await this.ended;
    clearTimeout(patience);
  }

  #windowFlags(address: string) {
    return [
      `--user-data-dir=${this.#settings.profile}`,
      "--test-type", // no bar that warns of the flags
      ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
      this.#settings.headless ? address : `--app=${address}`,
    ];
  }
}

/** The last lines, without process, time and place in the source before each. */
const lastLines = (text: string) =>
  text
    .trim()
    .split("\n")
    .filter((line) => !line.endsWith("Broken pipe (32)")) // its helpers, after its end
    .slice(-3)
    .map((line) => line.replace(/^\[.*?\] /, ""))
    .join("\n");

const appPreferences = {
  // Only our own page may capture the screen without a question, and no frame or window of another one.
  hardware: { screen_capture_enabled: false, screen_capture_allowed_by_origins: [desktopOrigin] },
  credentials_enable_service: false,
  translate: { enabled: false },
  download_bubble: { partial_view_enabled: false }, // it would hang half outside of a window without a toolbar
};

/** Chromium's settings with ours among them, as an app doesn't offer to save passwords or to translate itself. */
function readPreferences(profile: string) {
  const path = join(profile, "Default", "Preferences");
  const written = existsSync(path) ? readFileSync(path, "utf8") : "{}";
  if (written.includes("screen_capture_allowed_by_origins")) return written;
  const preferences = JSON.stringify({ ...settingsIn(written), ...appPreferences });
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, preferences);
  return preferences;
}

/** The settings in a file, or none if it can't be read, as Chromium does it. */
function settingsIn(written: string) {
  try {
    return JSON.parse(written) as object;
  } catch {
    return {};
  }
}

/** The flags for a window's last place. Chromium notes it, but finds it again only for names without a dot. */
function windowPlace(preferences: string) {
  const [, noted = "{}"] = /"localhost_\/~open":(\{[^}]*\})/.exec(preferences) ?? [];
  const { left = 0, top = 0, right = 1400, bottom = 880 } = JSON.parse(noted) as Record<string, number | undefined>;
  return [
    `--window-size=${right - left},${bottom - top}`,
    ...(left || top ? [`--window-position=${left},${top}`] : []),
  ];
}

const quietFlags = [
  "--no-first-run",
  "--no-default-browser-check",
  "--password-store=basic", // cookies would wait for a locked keyring
  "--disable-sync",
  "--disable-background-networking",
  "--disable-component-update",
  `--disable-features=${["Translate", "MediaRouter", ...toolbarPages].join(",")}`,
  "--autoplay-policy=no-user-gesture-required",
  "--class=Vimo",
  "--lang=en-US", // the names by which a screen is chosen
  "--auto-accept-this-tab-capture",
  `--auto-select-desktop-capture-source=${chosenName}`,
  // Hidden windows keep their meeting, timers and recording going.
  "--disable-background-timer-throttling",
  "--disable-renderer-backgrounding",
  "--disable-backgrounding-occluded-windows",
];
