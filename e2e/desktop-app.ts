import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { type BrowserContext, chromium, type Page, type TestInfo } from "@playwright/test";
import type { PublicRecording } from "../protocol/bridge.ts";
import { endWithUs } from "../app/run-program.ts";
import { chromiumFlags } from "./chromium.ts";
import { listenTo, lookAt } from "./look.ts";
import { test as people } from "./people.ts";

/** The app answers itself when a page asks for a camera or a screen, and has its own list of features. */
const flags = chromiumFlags.filter((flag) => !/^--(use-fake-ui|disable-features)/.test(flag));
const main = join(import.meta.dirname, "../app/main.ts");

/** The desktop app with folders of its own, without a screen unless it gets one. `npm start` brings a back end, too. */
export class DesktopApp {
  readonly folder = mkdtempSync(join(tmpdir(), "vimo-app-"));
  readonly recordings = join(this.folder, "videos", "Vimo Recordings");
  /** Flags of its browser. */
  readonly flags = [...flags];
  readonly #programs = join(this.folder, "bin");
  readonly #opened = join(this.folder, "opened");
  readonly #backend: string;
  readonly #display: string | undefined;
  readonly #command: string[];
  #process: ChildProcess | undefined;
  /** The browser's contexts, one for each start. */
  readonly contexts: BrowserContext[] = [];

  constructor(
    backend: string,
    display?: string,
    command = [process.execPath, "--disable-warning=ExperimentalWarning", main],
  ) {
    this.#backend = backend;
    this.#display = display;
    this.#command = command;
    mkdirSync(this.recordings, { recursive: true });
    mkdirSync(this.#programs);
    writeFileSync(join(this.#programs, "xdg-open"), `#!/bin/sh\necho "$1" >>"${this.#opened}"\n`, { mode: 0o755 });
  }

  /** Starts a process. A second one beside a running app ends by itself. */
  spawn(backend = this.#backend) {
    const [program = "", ...values] = this.#command;
    const app = spawn(program, values, {
      env: {
        ...process.env,
        PATH: `${this.#programs}:${process.env["PATH"] ?? ""}`,
        VIMO_BACKEND: backend,
        VIMO_APP_DATA: join(this.folder, "data"),
        VIMO_PORT: "0",
        VIMO_DATA: join(this.folder, "platform"),
        XDG_VIDEOS_DIR: join(this.folder, "videos"),
        ...(this.#display ? { DISPLAY: this.#display } : { VIMO_HEADLESS: "1" }),
        VIMO_BROWSER_FLAGS: [...this.flags, "--remote-debugging-port=0"].join(" "),
      },
      stdio: ["ignore", "pipe", "inherit"],
    });
    endWithUs(app, "SIGTERM");
    return app;
  }

  /** Opens the app and resolves with the address at which its browser can be driven. */
  async launch() {
    const portFile = join(this.folder, "data", "browser", "DevToolsActivePort");
    rmSync(portFile, { force: true });
    this.#process = this.spawn();
    while (!existsSync(portFile) || !readFileSync(portFile, "utf8").includes("\n")) await wait(20);
    const [port] = readFileSync(portFile, "utf8").split("\n");
    return `http://127.0.0.1:${port ?? ""}`;
  }

  /** Opens the app and resolves with the dashboard window's page. */
  async start(): Promise<Page> {
    const browser = await chromium.connectOverCDP(await this.launch(), { timeout: 0 });
    for (const context of browser.contexts()) {
      listenTo(context);
      this.contexts.push(context);
    }
    return this.window("main");
  }

  /** Resolves with the page of the dashboard window or of the first event window, once it is there. */
  async window(role: "main" | "room"): Promise<Page> {
    for (;;) {
      for (const page of this.pages)
        if ((await page.evaluate(() => window.vimo?.windowRole).catch(() => null)) === role) return page;
      await wait(20);
    }
  }

  get pages() {
    return this.contexts.flatMap((context) => context.pages());
  }

  /** Addresses that the app has sent to its user's browser. */
  openedOutside() {
    return existsSync(this.#opened) ? readFileSync(this.#opened, "utf8").trim().split("\n") : [];
  }

  /** Kills it, as a crash or a power cut would. */
  async kill() {
    this.#process?.kill("SIGKILL");
    while (this.processes().length) await wait(20);
  }

  /** Resolves with the exit code. */
  async ended(): Promise<number | null> {
    const child = this.#process;
    if (child?.exitCode === null && child.signalCode === null) await once(child, "exit");
    return child?.exitCode ?? null;
  }

  /** Command lines of everything that runs on this app's folders. */
  processes() {
    return readdirSync("/proc")
      .filter((name) => /^\d+$/.test(name))
      .map(commandOf)
      .filter((line) => line.includes(this.folder));
  }

  /** Ends it as a signal does. */
  end() {
    this.#process?.kill("SIGTERM");
    return this.ended();
  }

  async remove() {
    await this.end();
    rmSync(this.folder, { recursive: true, force: true, maxRetries: 10 }); // Chromium's last writes come late
  }
}

/** The words with which a process was started, each with a zero after it. */
export function commandOf(id: string) {
  try {
    return readFileSync(`/proc/${id}/cmdline`, "utf8");
  } catch {
    return ""; // ended meanwhile
  }
}

/** Makes an account for the user of an app that was just installed. */
export async function signUp(dashboard: Page) {
  await dashboard
    .getByRole("link", { name: /sign up|create/i })
    .first()
    .click();
  await dashboard.getByLabel("Full name").fill("Maya Lindqvist");
  await dashboard.getByLabel("Email").fill("maya@example.com");
  await dashboard.getByLabel("Password").fill("a good password");
  await dashboard.getByRole("button", { name: "Create account" }).click();
}

/** Opens the window of a new event, at the device check. */
export async function createRapidEvent(dashboard: Page) {
  await dashboard.getByRole("button", { name: "Create event" }).click();
  await dashboard.getByRole("button", { name: /^Rapid/ }).click();
  await dashboard.getByRole("button", { name: "Create And Start Event" }).click();
}

/** Plays a recording and resolves with the second at which the video ends. */
export function playToEnd(page: Page, recording: PublicRecording | undefined, from: number, speed = 1) {
  return page.evaluate(
    async ({ address, from, speed }) => {
      const video = document.createElement("video");
      video.src = address;
      video.currentTime = from;
      video.playbackRate = speed;
      await video.play();
      await new Promise((ended) => (video.onended = ended));
      return video.currentTime;
    },
    { address: recording?.videoUrl ?? "", from, speed },
  );
}

/** Lends an app to a scenario, which must leave its windows in order. */
export async function lend(app: DesktopApp, use: (app: DesktopApp) => Promise<void>, info: TestInfo) {
  await use(app);
  await lookAt(app.contexts, info).finally(() => app.remove());
}

/** One desktop app, and others in their browsers. */
export const test = people.extend<{ app: DesktopApp }>({
  app: ({ backend }, use, info) => lend(new DesktopApp(backend.url), use, info),
});
