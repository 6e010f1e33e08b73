import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { spawnBackend } from "../tools/local-backend.ts";

/** Scenarios of rooms pass on both engines. `VIMO_MEDIA=native npm run e2e` takes the other one. */
const VIMO_MEDIA = process.env["VIMO_MEDIA"] || "small";

/** Milliseconds for which a process's first thread has waited for a processor. */
export const processorWaitOf = (pid = 0) =>
  Number(readFileSync(`/proc/${String(pid)}/schedstat`, "utf8").split(" ")[1]) / 1e6;

/** A local back end of its own, with a free port and an empty data folder. It can be killed and started again. */
export class Backend {
  readonly dataFolder = mkdtempSync(join(tmpdir(), "vimo-"));
  #process?: ChildProcess;
  url = "";
  /** Environment variables for the next start: `VIMO_…`. */
  settings: Record<string, string> = {};

  async start() {
    const port = this.url ? new URL(this.url).port : "0";
    const { child, url } = await spawnBackend({
      VIMO_MEDIA,
      VIMO_MEDIA_ADDRESS: "127.0.0.1", // no port of a test is open to the network
      ...this.settings,
      VIMO_PORT: port,
      VIMO_DATA: this.dataFolder,
    });
    this.#process = child;
    this.url = url;
  }

  /** Starts again with settings, such as the address of an outside service. */
  async restart(settings: Record<string, string>) {
    await this.kill();
    this.settings = settings;
    await this.start();
  }

  /** Puts a file into the data folder, as other programs do. */
  write(name: string, content: object) {
    writeFileSync(join(this.dataFolder, name), JSON.stringify(content));
  }

  /** Kills it, as a crash or a power cut would. */
  async kill() {
    const child = this.#process;
    if (!child || child.exitCode !== null || child.signalCode !== null) return;
    child.kill("SIGKILL");
    await once(child, "exit");
  }

  /** Seconds of one core that it and its media processes have worked so far. */
  processorTime() {
    const pid = String(this.#process?.pid);
    const children = readFileSync(`/proc/${pid}/task/${pid}/children`, "utf8").trim().split(" ").filter(Boolean);
    return [pid, ...children].reduce((sum, process) => {
      const [, numbers = ""] = readFileSync(`/proc/${process}/stat`, "utf8").split(") ");
      const [inProgram, inSystem] = numbers.split(" ").slice(11, 13).map(Number);
      return sum + ((inProgram ?? 0) + (inSystem ?? 0)) / 100;
    }, 0);
  }

  /** Milliseconds for which it has waited for a processor so far. */
  processorWait() {
    return processorWaitOf(this.#process?.pid);
  }

  /** Stops it with all its connections open, like a computer that sleeps or has too much to do. */
  async pause(meanwhile: () => Promise<void>) {
    this.#process?.kill("SIGSTOP");
    await meanwhile().finally(() => this.#process?.kill("SIGCONT"));
  }

  async remove() {
    await this.kill();
    rmSync(this.dataFolder, { recursive: true, force: true, maxRetries: 10 }); // FFmpeg may still write into it
  }
}
