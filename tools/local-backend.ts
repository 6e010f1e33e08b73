import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { setTimeout as wait } from "node:timers/promises";
import { bringBackData } from "../app/services/auto-updater.ts";

const project = join(import.meta.dirname, "..");
const mostFailures = 10;

/** Starts a local back end, which ends with this process. Resolves when it is ready. `tell` gets what it says. */
export async function spawnBackend(
  settings: NodeJS.ProcessEnv = {},
  program = "backend/main.ts",
  tell: (line: string) => void = () => {},
) {
  const child = spawn(process.execPath, [join(project, program)], {
    env: { ...process.env, ...settings },
    stdio: ["ignore", "pipe", "inherit", "ipc"],
    detached: true, // Ctrl+C leaves it to the app's last calls
  });
  if (child.stdout)
    for await (const line of createInterface(child.stdout)) {
      const [, url] = /^Vimo is ready at (.+)$/.exec(line) ?? [];
      if (url) {
        child.stdout.resume();
        return { child, url };
      }
      tell(line);
    }
  throw new Error("The local back end did not start.");
}

/** Keeps a local back end running. One that ended unasked is started again on the same port. */
export class LocalBackend {
  readonly url: string;
  #process: ChildProcess;
  #isStopped = false;

  /** Ends this process if the back end, which says why, does not start. */
  static async start() {
    if (!existsSync(join(project, ".git"))) bringBackData(project); // nobody updates a checkout
    const { child, url } = await spawnBackend({}, undefined, console.log).catch((error: Error) => {
      console.error(error.message);
      process.exit(1);
    });
    return new LocalBackend(child, url);
  }

  constructor(child: ChildProcess, url: string) {
    this.url = url;
    this.#process = child;
    void this.#watch();
  }

  /** Whether anybody is in an event there. */
  async hasGuests() {
    if (!this.#process.connected) return false;
    this.#process.send("hasGuests");
    const ended = once(this.#process, "exit").then(() => [false]);
    const [answer] = (await Promise.race([once(this.#process, "message"), ended])) as [boolean];
    return answer;
  }

  async stop() {
    this.#isStopped = true;
    if (this.#process.kill()) await once(this.#process, "exit");
  }

  /** The setting for the same port again. With a public address it is left out, as the port there is a proxy's. */
  get #samePort(): NodeJS.ProcessEnv {
    return process.env["VIMO_PUBLIC_URL"] ? {} : { VIMO_PORT: new URL(this.url).port };
  }

  async #watch() {
    for (let failures = 0; failures < mostFailures;) {
      if (this.#process.exitCode === null && this.#process.signalCode === null) await once(this.#process, "exit");
      if (this.#isStopped || this.#process.exitCode === 0) return;
      const reason = this.#process.signalCode ?? `code ${String(this.#process.exitCode)}`;
      console.error(`The local back end has ended (${reason}). Starting it again…`);
      try {
        this.#process = (await spawnBackend(this.#samePort)).child;
        failures = 0;
        if (this.#isStopped) this.#process.kill();
      } catch {
        failures++;
        await wait(1000);
      }
    }
    console.error("The local back end could not be started again.");
    process.exitCode = 1; // whoever keeps the platform running tries again
  }
}
