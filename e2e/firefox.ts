import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { type Browser, firefox } from "@playwright/test";
import { endWithUs } from "../app/run-program.ts";
import { firefoxProgram, soundServer } from "./other-browsers.ts";
import { Screen } from "./screen.ts";

/** Fake devices like Chromium's: the camera's colour changes, the microphone hums. */
const settings = {
  "media.navigator.streams.fake": true,
  "media.navigator.permission.disabled": true,
  "media.autoplay.default": 0,
  "dom.events.testing.asyncClipboard": true,
  "dom.disable_open_during_load": false,
  "webgl.force-enabled": true, // the screen has no graphics card
};

/** A sound output that nobody hears, without which an `AudioContext` never begins. */
class SoundOutput {
  readonly #folder = mkdtempSync(join(tmpdir(), "vimo-sound-"));
  readonly #socket = join(this.#folder, "output");
  readonly address = `unix:${this.#socket}`;
  #server: ChildProcess | undefined;

  async open() {
    const modules = ["module-null-sink", `module-native-protocol-unix auth-anonymous=1 socket=${this.#socket}`];
    const flags = ["-n", "--daemonize=no", "--use-pid-file=no", "--exit-idle-time=-1"];
    this.#server = spawn(soundServer ?? "", [...flags, ...modules.map((module) => `--load=${module}`)], {
      env: { ...process.env, HOME: this.#folder, XDG_RUNTIME_DIR: this.#folder }, // not that of the user
      stdio: "ignore",
    });
    endWithUs(this.#server, "SIGTERM");
    while (!existsSync(this.#socket)) await wait(50);
  }

  close() {
    this.#server?.kill();
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

interface Commands {
  send: (name: string, values: object) => Promise<object>;
}

/** Opens the system's Firefox for one person, as a page behind another one gets no list of devices. */
export async function openFirefox() {
  const [screen, sound] = [await Screen.open(), new SoundOutput()];
  await sound.open();
  const browser = await firefox.launch({
    channel: "moz-firefox",
    executablePath: firefoxProgram ?? "",
    headless: false, // otherwise it has no screen to share
    firefoxUserPrefs: settings,
    env: { ...process.env, DISPLAY: screen.name, PULSE_SERVER: sound.address },
  });
  browser.once("disconnected", () => {
    screen.close();
    sound.close();
  });
  forgive(browser, "emulation.setMediaFeaturesOverride");
  return browser;
}

/** Ignores commands that Firefox doesn't know yet, where Playwright gives up even if they change nothing. */
function forgive(browser: Browser, unknown: string) {
  const { _connection: inside } = browser as unknown as {
    _connection: { toImpl: (own: Browser) => { _browserSession: Commands } };
  };
  const commands = inside.toImpl(browser)._browserSession;
  const send = commands.send.bind(commands);
  commands.send = async (name, values) => (name === unknown ? {} : send(name, values));
}
