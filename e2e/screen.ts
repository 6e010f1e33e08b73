import { type ChildProcess, execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync } from "node:fs";
import { endWithUs } from "../app/run-program.ts";
import { XDisplay } from "../app/webshell/chromium/x-display.ts";
import { commandOf } from "./desktop-app.ts";

/** An X display that nobody sees, whose windows no window manager looks after. */
export class Screen {
  readonly #server: ChildProcess;
  readonly name: string;

  constructor(server: ChildProcess, name: string) {
    this.#server = server;
    this.name = name;
  }

  static async open(size = "1920x1200") {
    const server = spawn("Xvfb", ["-displayfd", "1", "-screen", "0", `${size}x24`, "-nolisten", "tcp"], {
      stdio: ["ignore", "pipe", "ignore"],
    });
    endWithUs(server, "SIGTERM");
    const [number] = (await once(server.stdout, "data")) as [Buffer];
    return new Screen(server, `:${number.toString().trim()}`);
  }

  /** Tells a window that it is minimised or back, as a window manager does. */
  async minimise(title: string, isMinimised = true) {
    using display = await XDisplay.open(this.name);
    const window = String((await display.findWindow(title)) ?? "");
    const state = isMinimised
      ? ["-f", "_NET_WM_STATE", "32a", "-set", "_NET_WM_STATE", "_NET_WM_STATE_HIDDEN"]
      : ["-remove", "_NET_WM_STATE"];
    execFileSync("xprop", ["-display", this.name, "-id", window, ...state]);
  }

  /** Ends the programs that take pictures of it. */
  endPictures() {
    for (const id of readdirSync("/proc").filter((name) => /^\d+$/.test(name))) {
      const line = commandOf(id);
      if (line.includes("x11grab") && line.includes(`\0${this.name}\0`)) process.kill(Number(id), "SIGKILL");
    }
  }

  close() {
    this.#server.kill();
  }
}
