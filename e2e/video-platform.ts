/*
 * Runs node-media-server as a child process, so that scenarios have a platform to stream to and
 * can look at the films it recorded. Call start first, then use the address and the films, and
 * remove at the end. Between these, kill and start may alternate, as ports and folder stay the
 * same.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { type AddressInfo, connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { endWithUs } from "../app/run-program.ts";

const program = join(import.meta.dirname, "../node_modules/node-media-server/bin/app.js");

/** Takes live streams over RTMP, with any key, and keeps a film of each. It can be killed and started again. */
export class VideoPlatform {
  readonly #folder = mkdtempSync(join(tmpdir(), "vimo-platform-"));
  readonly #flags: string[];
  #ports: string[] = [];
  #process: ChildProcess | undefined;

  /** "--auth-publish" refuses every key. */
  constructor(...flags: string[]) {
    this.#flags = flags;
  }

  get address() {
    return `rtmp://127.0.0.1:${this.#ports[0] ?? ""}/live`;
  }

  async start() {
    // Ports are picked once and kept, so a stream can come back to the same address after a kill.
    if (!this.#ports.length) this.#ports = await Promise.all(Array.from({ length: 4 }, freePort));
    const kinds = ["--rtmp-port", "--rtmps-port", "--http-port", "--https-port"];
    const ports = kinds.flatMap((kind, index) => [kind, this.#ports[index] ?? ""]);
    const films = ["--record-auto", "--record-path", join(this.#folder, "films")];
    const values = [program, "--bind", "127.0.0.1", ...ports, "--data-path", this.#folder, "--no-admin", ...films];
    this.#process = endWithUs(
      spawn(process.execPath, [...values, ...this.#flags], { cwd: this.#folder, stdio: "ignore" }),
    );
    // The process exists before it listens, so start resolves only when the RTMP port accepts
    // connections.
    while (!(await isOpen(Number(this.#ports[0])))) await wait(50);
  }

  async kill() {
    const running = this.#process;
    // A process that a signal ended has an exitCode of null, hence the look at signalCode. Without
    // it, a second kill would wait for an "exit" that has already happened.
    if (!running || running.exitCode !== null || running.signalCode !== null) return;
    running.kill("SIGKILL");
    await once(running, "exit");
  }

  /** Paths of the films, oldest first. A stream that was interrupted makes several. */
  get films() {
    const names = readdirSync(this.#folder, { recursive: true }).map(String);
    return names
      .filter((name) => name.endsWith(".flv"))
      .sort()
      .map((name) => join(this.#folder, name));
  }

  async remove() {
    // The server has to be gone first, or it could still write into the folder that is being
    // deleted.
    await this.kill();
    rmSync(this.#folder, { recursive: true, force: true });
  }
}

/** A port at which nobody listens. */
export async function freePort() {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  server.close();
  await once(server, "close");
  return String(port);
}

const isOpen = (port: number) =>
  new Promise<boolean>((answer) => {
    const socket = connect(port, "127.0.0.1", () => answer(true)).on("error", () => answer(false));
    socket.on("connect", () => socket.destroy());
  });
