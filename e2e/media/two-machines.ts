import { type ChildProcess, execFileSync, spawn, spawnSync } from "node:child_process";
import { chmodSync, existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { type Browser, chromium } from "@playwright/test";
import { findChromium } from "../../app/programs.ts";
import { chromiumFlags } from "../chromium.ts";

const serverAddress = "10.77.0.5";
const url = `http://${serverAddress}:4280`;
const ip = (...words: string[]) => execFileSync("ip", words, { stdio: ["ignore", "ignore", "pipe"] });

/** Whether this process may make networks, which takes Linux and all rights. */
export const canMakeNetworks = process.getuid?.() === 0 && spawnSync("unshare", ["--net", "true"]).status === 0;

/** A back end on one machine and a browser on another, with a line between them: two network namespaces. */
export class TwoMachines {
  readonly #server = `vimo-server-${String(process.pid)}`;
  readonly #people = `vimo-people-${String(process.pid)}`;
  readonly #folder = mkdtempSync(join(tmpdir(), "vimo-"));
  #backend: ChildProcess | undefined;
  #browser: Browser | undefined;

  constructor() {
    try {
      this.#connect();
    } catch (error) {
      this.#clear();
      throw error;
    }
  }

  #connect() {
    for (const machine of [this.#server, this.#people]) {
      ip("netns", "add", machine);
      ip("-n", machine, "link", "set", "lo", "up");
    }
    ip("-n", this.#server, "link", "add", "vpn", "type", "veth", "peer", "name", "vpn-end"); // the first in its list
    ip("-n", this.#server, "link", "add", "line", "type", "veth", "peer", "name", "line", "netns", this.#people);
    ip("-n", this.#server, "address", "add", `${serverAddress}/24`, "dev", "line");
    ip("-n", this.#people, "address", "add", "10.77.0.6/24", "dev", "line");
    for (const machine of [this.#server, this.#people]) {
      // An address of IPv6 would come a second later, and browsers drop what they load when their network changes.
      if (existsSync("/proc/net/if_inet6")) ip("-n", machine, "link", "set", "line", "addrgenmode", "none");
      ip("-n", machine, "link", "set", "line", "up");
    }
  }

  /** Puts the server into a second network as well, but not its people. */
  joinVpn() {
    ip("-n", this.#server, "address", "add", "10.99.0.5/24", "dev", "vpn");
    for (const end of ["vpn", "vpn-end"]) ip("-n", this.#server, "link", "set", end, "up");
  }

  async startBackend(engine: "native" | "small") {
    const main = join(import.meta.dirname, "../../backend/main.ts");
    const child = spawn("ip", ["netns", "exec", this.#server, process.execPath, main], {
      env: { ...process.env, VIMO_PUBLIC_URL: url, VIMO_PORT: "4280", VIMO_MEDIA: engine, VIMO_DATA: this.#folder },
      stdio: ["ignore", "pipe", "pipe"],
    });
    this.#backend = child;
    const log: string[] = [];
    createInterface(child.stderr).on("line", (line) => log.push(line));
    for await (const line of createInterface(child.stdout))
      if (line === `Vimo is ready at ${url}`) {
        const killMedia = () => spawnSync("pkill", ["-KILL", "-P", String(child.pid)]);
        return { url, killMedia, log };
      }
    throw new Error("The back end did not start");
  }

  /** Opens a browser that treats the server's pages as secure, like those of the desktop app. */
  async openBrowser() {
    const program = join(this.#folder, "browser");
    writeFileSync(program, `#!/bin/sh\nexec ip netns exec ${this.#people} "${findChromium()}" "$@"\n`);
    chmodSync(program, 0o700);
    const args = [
      ...chromiumFlags,
      "--use-fake-device-for-media-stream=fps=10", // enough that half of the line still carries sound and a picture
      `--unsafely-treat-insecure-origin-as-secure=${url}`,
    ];
    return (this.#browser = await chromium.launch({ executablePath: program, args }));
  }

  get contexts() {
    return this.#browser?.contexts() ?? [];
  }

  /** Bytes that have gone to the people so far. */
  get sent() {
    const words = ["-n", this.#server, "-s", "-j", "link", "show", "line"];
    const [line] = JSON.parse(execFileSync("ip", words, { encoding: "utf8" })) as [
      { stats64: { tx: { bytes: number } } },
    ];
    return line.stats64.tx.bytes;
  }

  /** Limits what can reach all people together, in kbit/s. */
  narrow(rate: number) {
    const line = ["rate", `${rate.toFixed()}kbit`, "burst", "16kb", "latency", "200ms"];
    execFileSync("tc", ["-n", this.#server, "qdisc", "replace", "dev", "line", "root", "tbf", ...line]);
  }

  widen() {
    execFileSync("tc", ["-n", this.#server, "qdisc", "delete", "dev", "line", "root"]);
  }

  blockUdp() {
    ip("-n", this.#server, "rule", "add", "pref", "10", "ipproto", "udp", "blackhole");
  }

  /** Lets only web pages through. */
  blockMedia() {
    ip("-n", this.#server, "rule", "add", "pref", "11", "ipproto", "tcp", "sport", "4281-4400", "blackhole");
  }

  openMedia() {
    for (const place of ["10", "11"]) ip("-n", this.#server, "rule", "delete", "pref", place);
  }

  async remove() {
    await this.#browser?.close();
    this.#backend?.kill();
    this.#clear();
  }

  #clear() {
    for (const machine of [this.#server, this.#people]) spawnSync("ip", ["netns", "delete", machine]);
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 10 });
  }
}
