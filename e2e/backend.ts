import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { spawnBackend } from "../tools/local-backend.ts";

/** A local back end of its own: a free port, an empty data folder. It can be killed and started again. */
export class Backend {
  readonly #folder = mkdtempSync(join(tmpdir(), "vimo-"));
  #process?: ChildProcess;
  url = "";

  async start() {
    const port = this.url ? new URL(this.url).port : "0";
    const { child, url } = await spawnBackend({ VIMO_PORT: port, VIMO_DATA: this.#folder });
    this.#process = child;
    this.url = url;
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
