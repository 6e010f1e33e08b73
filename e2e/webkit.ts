/*
 * Starts the system's WebKit on a screen of its own and steers it by sending WebDriver commands
 * over HTTP. `open` sets up the screen, the driver and a temporary home, then begins a session
 * whose address all later commands build on. Looking, pressing and filling go through `until`,
 * which repeats them until they succeed or patience runs out. Functions for the page travel as
 * source text and run there. `close` has to be called at the end to remove what `open` made.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { endWithUs } from "../app/run-program.ts";
import { webKitDriver } from "./other-browsers.ts";
import { Screen } from "./screen.ts";
import { freePort } from "./video-platform.ts";

/** Milliseconds for which its user looks for something. */
const patience = 60_000;

type Answer = { error?: string; message?: string; sessionId?: string } | null;

/** A person at WebKit, the engine of Safari, driven by plain WebDriver as Playwright can't drive the system's one. */
export class WebKit {
  readonly #screen: Screen;
  readonly #driver: ChildProcess;
  readonly #folder: string;
  #address: string;

  /** Opens it as on a bare machine without a language, in the narrowest window, which gets a phone's layout. */
  static async open() {
    const [screen, port] = [await Screen.open(), await freePort()];
    const folder = mkdtempSync(join(tmpdir(), "vimo-webkit-"));
    // This replaces the environment instead of adding to it, so the browser sees no other
    // variables of ours, and its profile lands in the temporary folder.
    const env = { PATH: process.env["PATH"], HOME: folder, DISPLAY: screen.name, LANG: "C.UTF-8" };
    const driver = spawn(webKitDriver ?? "", [`--port=${port}`], { env, stdio: "ignore" });
    endWithUs(driver, "SIGTERM");
    const browser = new WebKit(screen, driver, folder, `http://127.0.0.1:${port}/session`);
    await browser.#begin();
    return browser;
  }

  /**
   * Just keeps the parts. There is no session until `#begin` has run, and the address still ends
   * in `/session`.
   */
  constructor(screen: Screen, driver: ChildProcess, folder: string, address: string) {
    this.#screen = screen;
    this.#driver = driver;
    this.#folder = folder;
    this.#address = address;
  }

  async #begin() {
    const args = ["--automation", "--enable-media-stream=true", "--enable-mock-capture-devices=true"];
    const browser = { "webkitgtk:browserOptions": { binary: miniBrowser(), args } };
    const wish = { capabilities: { alwaysMatch: browser } };
    // The driver may not listen yet, so failed requests count as "not yet" and are repeated.
    const session = await until("its window", () => this.#call("", wish).catch(() => undefined)); // the driver starts
    // From here on paths are relative to the session: `/url` becomes `/session/<id>/url`.
    this.#address += `/${(session as { sessionId: string }).sessionId}`;
    await this.#call("/window/rect", { width: 390, height: 844 });
  }

  /**
   * A body makes it a POST, even an empty object as `press` sends it; without one it is a GET.
   * Errors arrive inside `value` and are thrown.
   */
  async #call(path: string, body?: object) {
    const answer = await fetch(this.#address + path, body ? { method: "POST", body: JSON.stringify(body) } : {});
    const { value } = (await answer.json()) as { value: Answer };
    if (value?.error) throw new Error(`${value.error}: ${value.message ?? ""}`);
    return value;
  }

  /** Runs a function in the page. */
  run<T, V extends unknown[]>(work: (...values: V) => T, ...args: V) {
    // The function can't use variables from around it, and its arguments and result must survive
    // JSON, though elements come back as references.
    return this.#call("/execute/sync", { script: `return (${String(work)})(...arguments)`, args }) as Promise<
      Awaited<T>
    >;
  }

  async goto(url: string) {
    await this.#call("/url", { url });
    // Listens from when the page has loaded, so earlier errors aren't in the list. Loading another
    // page drops list and listeners, hence a new start with each `goto`.
    await this.run(() => {
      const said: string[] = (window.said = []);
      addEventListener("error", ({ message }) => said.push(message));
      addEventListener("unhandledrejection", ({ reason }) => said.push(String(reason)));
      const tell = console.error;
      console.error = (...words: unknown[]) => {
        said.push(words.map(String).join(" "));
        tell(...words);
      };
    });
  }

  /** What its page has complained of since it was opened. */
  get complaints() {
    return this.run(() => window.said);
  }

  async sees(text: string) {
    await until(text, () => this.run((text) => document.body.innerText.includes(text), text));
  }

  async press(name: string) {
    await this.#onElement("button, a", name, "click", {});
  }

  async fill(name: string, text: string) {
    await this.#onElement("input, textarea, [contenteditable]", name, "value", { text });
  }

  async #onElement(kinds: string, name: string, action: string, body: object) {
    // Finding and acting are repeated together, since the page may replace the element between the
    // two.
    await until(name, async () => {
      const element = await this.run(find, kinds, name);
      if (!element) return false;
      // An element reference is an object with a single key, whose value is the id.
      const [id = ""] = Object.values(element);
      return this.#call(`/element/${String(id)}/${action}`, body).then(
        () => true,
        () => false, // something still lies over it
      );
    });
  }

  async close() {
    // The session ends first, while the driver can still answer. The folder goes last, with
    // retries, as dying processes may still write to it.
    await fetch(this.#address, { method: "DELETE" });
    this.#driver.kill();
    this.#screen.close();
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

declare global {
  interface Window {
    said: string[];
  }
}

/** Finds an element by the name that screen readers say. */
const find = (kinds: string, name: string) =>
  [...document.querySelectorAll<HTMLInputElement>(kinds)].find((element) => {
    // Links and editable blocks have no `labels`, which then counts as an empty list.
    const labels = [...(element.labels ?? [])].map(({ innerText }) => innerText);
    return [element.ariaLabel, element.innerText, ...labels].some((words) => words?.includes(name)); // beside an icon or a star
  });

async function until<T>(what: string, look: () => Promise<T>) {
  // The time is checked after a look, so there is at least one. An error thrown by `look` ends the
  // waiting at once.
  for (const end = performance.now() + patience; ; await wait(100)) {
    const seen = await look();
    if (seen) return seen;
    if (performance.now() > end) throw new Error(`WebKit doesn't show ${what}`);
  }
}

function miniBrowser() {
  const libraries = `/usr/lib/${process.arch === "arm64" ? "aarch64" : "x86_64"}-linux-gnu`;
  const [version = ""] = readdirSync(libraries).filter((name) => name.startsWith("webkit2gtk-"));
  return join(libraries, version, "MiniBrowser");
}
