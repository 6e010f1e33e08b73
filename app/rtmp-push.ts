// Live streams to an RTMP address: a page's chunks go through FFmpeg, one push for each window.
import { spawn, type ChildProcessWithoutNullStreams, type SpawnOptions } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { closeSync, openSync, rmSync, writeSync } from "node:fs";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { RtmpProgress } from "../protocol/bridge.ts";
import type { BridgeHandlers } from "./bridge.ts";
import type { Log } from "./log.ts";
import { findFfmpeg } from "./programs.ts";
import { endWithUs } from "./run-program.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

interface Push {
  address: string;
  encoder: ChildProcessWithoutNullStreams;
  progress: EncoderProgress;
  errors: string;
  isStopping: boolean;
  /** When each chunk came that the encoder hasn't taken yet. */
  waiting: number[];
  /** Settled when the encoder is gone. */
  ended: Promise<void>;
}

const longestOffset = 7 * 24 * 60 * 60;
/** Milliseconds after which a line that takes nothing counts as lost. What waits for it would fill the memory. */
const longestWait = 30_000;
const connectPatience = 3000;
const usualPorts: Partial<Record<string, number>> = { "rtmp:": 1935, "rtmps:": 443 };

export class RtmpPush {
  readonly #log: Log;
  /** The stream of each window. An ended one stays until the next, as the page asks why it ended. */
  readonly #pushes = new Map<AppWindow, Push>();
  readonly #encoders = new Set<Promise<void>>();

  constructor(log: Log) {
    this.#log = log;
  }

  readonly calls = {
    rtmpAvailable: () => findFfmpeg() !== undefined,
    startRtmpStream: async (window, { rtmpUrl, videoIsH264, inputFormat, timestampOffset }) => {
      const program = findFfmpeg();
      if (!program) throw new Error("The video encoder is missing from this build.");
      const address = rtmpUrl.trim();
      if (!/^rtmps?:\/\//i.test(address)) throw new Error("That does not look like an RTMP address.");
      await expectServer(address);
      if (this.#running(window)) this.#log.warn("A window started a live stream while another one was open.");
      this.stop(window);
      const values = encoderArguments(videoIsH264, inputFormat, timestampOffset ?? 0);
      this.#start(window, address, program, values);
      this.#log.info("Live stream to", withoutKey(address, address));
      return { started: true, encoding: videoIsH264 ? "copy" : "transcode" };
    },
    writeRtmpChunk: (window, bytes) => {
      const push = this.#running(window);
      if (!push?.encoder.stdin.writable) return "closed";
      const { encoder, waiting } = push;
      if (waitedIn(push) > longestWait) {
        push.errors += "The connection timed out";
        encoder.kill("SIGKILL");
        return "closed";
      }
      const isBehind = waiting.length > 0;
      waiting.push(Date.now());
      encoder.stdin.write(Buffer.from(bytes), () => waiting.shift()); // a copy, as the encoder may take it later
      return isBehind ? "slow" : "ok";
    },
    stopRtmpStream: async (window) => {
      const push = this.#pushes.get(window);
      if (!push) return null;
      this.stop(window);
      await push.ended; // the next one may go to the same address, which takes one at a time
      return { stopped: true, log: lastLines(push) };
    },
    getRtmpStats: (window) => {
      const push = this.#running(window);
      return push ? { ...push.progress.figures, waited: waitedIn(push) } : null;
    },
  } satisfies Partial<BridgeHandlers>;

  stop(window: AppWindow) {
    const push = this.#pushes.get(window);
    if (!push) return;
    push.isStopping = true;
    this.#pushes.delete(window);
    const { encoder } = push;
    encoder.stdin.end();
    const patience = setTimeout(() => encoder.kill("SIGKILL"), 3000);
    void push.ended.then(() => clearTimeout(patience));
  }

  /** Ends all streams, and resolves when the platforms have everything. */
  async end() {
    for (const window of this.#pushes.keys()) this.stop(window);
    await Promise.all(this.#encoders);
  }

  #running(window: AppWindow) {
    const push = this.#pushes.get(window);
    return push && this.#encoders.has(push.ended) ? push : undefined;
  }

  #start(window: AppWindow, address: string, program: string, values: string[]) {
    const encoder = endWithUs(spawnEncoder(program, values, address));
    const ended = new Promise<void>((end) => encoder.on("close", () => end()));
    const progress = new EncoderProgress();
    const push: Push = { address, encoder, progress, errors: "", isStopping: false, waiting: [], ended };
    this.#pushes.set(window, push);
    this.#encoders.add(ended);
    void ended.then(() => this.#encoders.delete(ended));
    encoder.stdin.on("error", () => {}); // told by the exit
    encoder.stderr.on("data", (data: Buffer) => (push.errors = (push.errors + data.toString()).slice(-4000)));
    let rest = "";
    encoder.stdout.on("data", (data: Buffer) => {
      const lines = (rest + data.toString()).split("\n");
      rest = lines.pop() ?? "";
      for (const line of lines) progress.read(line);
    });
    encoder.on("error", (error) => this.#log.error("Live stream:", error.message));
    encoder.on("close", (code) => {
      if (code && !push.isStopping) this.#log.error("Live stream ended:", lastLines(push));
    });
  }
}

/** Milliseconds that the oldest chunk has waited. */
function waitedIn({ waiting }: Push) {
  const now = Date.now();
  return now - (waiting[0] ?? now);
}

/** Rejects at once if nobody listens there, as the encoder connects only after its first pictures. */
async function expectServer(address: string) {
  const { protocol, hostname, port } = new URL(address);
  const host = hostname.replace(/^\[|\]$/g, "");
  const socket = connect({ host, port: Number(port) || (usualPorts[protocol] ?? 1935) });
  try {
    await once(socket, "connect", { signal: AbortSignal.timeout(connectPatience) });
  } catch {
    throw new Error("No server answers at this address. Check it, and your connection.");
  } finally {
    socket.destroy();
  }
}

export function encoderArguments(videoIsH264: boolean, inputFormat: string, offset: number) {
  const encode = "-c:v libx264 -preset veryfast -tune zerolatency -pix_fmt yuv420p -g 60";
  // Without these the encoder counts pictures for seconds before it connects.
  const atOnce = "-fpsprobesize 0 -analyzeduration 500000";
  const shift = Number.isFinite(offset) && offset > 0 ? Math.min(offset, longestOffset) : 0;
  return [
    ..."-hide_banner -loglevel warning -progress pipe:1 -fflags +genpts".split(" "),
    ...(videoIsH264 ? atOnce.split(" ") : []),
    ...["-f", inputFormat === "mp4" ? "mp4" : "matroska", "-i", "pipe:0"],
    ...(videoIsH264 ? "-c:v copy" : encode).split(" "),
    ..."-c:a aac -b:a 128k -ar 48000".split(" "),
    ...(shift ? ["-output_ts_offset", shift.toFixed(3)] : []),
    ...["-f", "flv"],
  ];
}

/**
 * Starts the encoder. It gets the stream key in a file that it alone has open, as everybody who uses this computer can
 * read the words with which a program was started. On Windows only its user can, and there is no such file.
 */
function spawnEncoder(program: string, values: string[], address: string) {
  // Split as the encoder does it, except that a key's query may hold a slash.
  const [, server = "", key] = /^(\w+:\/\/[^/]+\/[^/]*\/(?:[^/:?]*\/)?)(.+)$/.exec(address) ?? [];
  if (!key || process.platform === "win32") return spawn(program, [...values, address], { windowsHide: true });
  // In memory if possible, so that a recording that has filled the disk doesn't end the live stream.
  const path = join(process.platform === "linux" ? "/dev/shm" : tmpdir(), `vimo-${randomUUID()}`);
  const file = openSync(path, "wx+", 0o600);
  try {
    rmSync(path);
    writeSync(file, `rtmp_playpath=${key}\n`, 0);
    const options = { stdio: ["pipe", "pipe", "pipe", file] } satisfies SpawnOptions;
    return spawn(program, [...values, "-fpre", "/dev/fd/3", server], options) as ChildProcessWithoutNullStreams;
  } finally {
    closeSync(file);
  }
}

/** Milliseconds over which rates are measured. The encoder's own are averages since its start, which react late. */
const measuredTime = 15_000;
/** Milliseconds needed for a speed that says something, as the stream comes in pieces of a second. */
const steadyTime = 5000;
/** Milliseconds without a report after which the line stood still. What it carries is measured from then on. */
const standstill = 5000;

/** Reads the encoder's reports, blocks of "key=value" lines. What can't be read leaves a figure as it was. */
export class EncoderProgress {
  readonly figures: Omit<RtmpProgress, "waited"> = { kbps: 0, totalBytes: 0, speed: 0, droppedFrames: 0, at: 0 };
  /** Milliseconds of the stream that are done. */
  #done = 0;
  #blocks: { at: number; bytes: number; done: number }[] = [];

  read(line: string, now = Date.now()) {
    const [key = "", value = ""] = line.trim().split("=");
    const number = Number.parseFloat(value);
    if (key === "progress") this.#blockEnded(now);
    else if (!Number.isFinite(number)) return;
    else if (key === "total_size") this.figures.totalBytes = number;
    else if (key === "out_time_us") this.#done = number / 1000;
    else if (key === "drop_frames") this.figures.droppedFrames = number;
  }

  #blockEnded(at: number) {
    const { figures } = this;
    if (at - figures.at > standstill) this.#blocks = [];
    figures.at = at;
    this.#blocks = this.#blocks.filter((block) => at - block.at <= measuredTime);
    this.#blocks.push({ at, bytes: figures.totalBytes, done: this.#done });
    const [first] = this.#blocks;
    if (!first || first.at === at) return;
    figures.kbps = Math.round((8 * (figures.totalBytes - first.bytes)) / (at - first.at));
    if (at - first.at >= steadyTime) figures.speed = (this.#done - first.done) / (at - first.at);
  }
}

const lastLines = ({ errors, address }: Push) => withoutKey(errors.trim().split("\n").slice(-6).join(" | "), address);

/** The text without the stream key, which is the last part of the path with its query. */
function withoutKey(text: string, address: string) {
  const [path = ""] = address.split("?");
  return text.replaceAll(address.slice(path.replace(/\/+$/, "").lastIndexOf("/") + 1), "***");
}
