import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";

/** A local back end of its own: a free port, an empty data folder. It can be killed and started again. */
export class Backend {
  readonly #folder = mkdtempSync(join(tmpdir(), "vimo-"));
  #process?: ChildProcess;
  url = "";

  async start() {
    const child = spawn(process.execPath, [join(import.meta.dirname, "../backend/main.ts")], {
      env: { ...process.env, VIMO_PORT: this.url ? new URL(this.url).port : "0", VIMO_DATA: this.#folder },
      stdio: ["ignore", "pipe", "inherit"],
    });
    this.#process = child;
    for await (const line of createInterface(child.stdout)) {
      const [, url] = /^Vimo is ready at (.+)$/.exec(line) ?? [];
      if (!url) continue;
      this.url = url;
      child.stdout.resume();
      return;
    }
    throw new Error("The back end ended before it was ready");
  }

  /** As a crash or a power cut would. */
  async kill() {
    const child = this.#process;
    if (!child || child.exitCode !== null || child.signalCode !== null) return;
    child.kill("SIGKILL");
    await once(child, "exit");
  }

  async remove() {
    await this.kill();
    rmSync(this.#folder, { recursive: true, force: true });
  }
}
