// Live streams to an RTMP address: a page's chunks go through FFmpeg, one push for each window.
import { spawn, type ChildProcessWithoutNullStreams } from "node:child_process";
import type { RtmpProgress } from "../protocol/bridge.ts";
import type { BridgeHandlers } from "./bridge.ts";
import type { Log } from "./log.ts";
import { findFfmpeg } from "./programs.ts";
import { endWithUs } from "./run-program.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

interface Push {
  address: string;
  encoder: ChildProcessWithoutNullStreams;
  progress: RtmpProgress;
  errors: string;
  isStopping: boolean;
}

const longestOffset = 7 * 24 * 60 * 60;

export class RtmpPush {
  readonly #log: Log;
  readonly #pushes = new Map<AppWindow, Push>();
  readonly #encoders = new Set<Promise<void>>();

  constructor(log: Log) {
    this.#log = log;
  }

  readonly calls = {
    rtmpAvailable: () => findFfmpeg() !== undefined,
    startRtmpStream: (window, { rtmpUrl, videoIsH264, inputFormat, timestampOffset }) => {
      const program = findFfmpeg();
      if (!program) throw new Error("The video encoder is missing from this build.");
      const address = rtmpUrl.trim();
      if (!/^rtmps?:\/\//i.test(address)) throw new Error("That does not look like an RTMP address.");
      if (this.stop(window)) this.#log.warn("A window started a live stream while another one was open.");
      const values = encoderArguments(address, videoIsH264, inputFormat, timestampOffset ?? 0);
      this.#start(window, address, program, values);
      this.#log.info("Live stream to", withoutKey(address, address));
      return { started: true, encoding: videoIsH264 ? "copy" : "transcode" };
    },
    writeRtmpChunk: (window, bytes) => {
      const input = this.#pushes.get(window)?.encoder.stdin;
      if (!input?.writable) return "closed";
      return input.write(Buffer.from(bytes)) ? "ok" : "slow"; // a copy, for the encoder may take it later
    },
    stopRtmpStream: (window) => this.stop(window),
    getRtmpStats: (window) => this.#pushes.get(window)?.progress ?? null,
  } satisfies Partial<BridgeHandlers>;

  stop(window: AppWindow) {
    const push = this.#pushes.get(window);
    if (!push) return null;
    push.isStopping = true;
    this.#pushes.delete(window);
    const { encoder } = push;
    encoder.stdin.end();
    const patience = setTimeout(() => encoder.kill("SIGKILL"), 3000);
    encoder.on("exit", () => clearTimeout(patience));
    return { stopped: true as const, log: lastLines(push) };
  }

  /** Ends what still streams, and waits until the platforms have it all. */
  async end() {
    for (const window of this.#pushes.keys()) this.stop(window);
    await Promise.all(this.#encoders);
  }

  #start(window: AppWindow, address: string, program: string, values: string[]) {
    const encoder = endWithUs(spawn(program, values, { windowsHide: true }));
    const progress = { kbps: 0, totalBytes: 0, speed: 0, droppedFrames: 0, at: 0 };
    const push: Push = { address, encoder, progress, errors: "", isStopping: false };
    this.#pushes.set(window, push);
    const ended = new Promise<void>((end) => encoder.on("close", () => end()));
    this.#encoders.add(ended);
    void ended.then(() => this.#encoders.delete(ended));
    const forget = () => {
      if (this.#pushes.get(window) === push) this.#pushes.delete(window);
    };
    encoder.stdin.on("error", () => {}); // told by the exit
    encoder.stderr.on("data", (data: Buffer) => (push.errors = (push.errors + data.toString()).slice(-4000)));
    let rest = "";
    encoder.stdout.on("data", (data: Buffer) => {
      const lines = (rest + data.toString()).split("\n");
      rest = lines.pop() ?? "";
      for (const line of lines) readProgress(progress, line);
    });
    encoder.on("error", (error) => {
      this.#log.error("Live stream:", error.message);
      forget();
    });
    encoder.on("exit", (code) => {
      if (code && !push.isStopping) this.#log.error("Live stream ended:", lastLines(push));
      forget();
    });
  }
}

export function encoderArguments(address: string, videoIsH264: boolean, inputFormat: string, offset: number) {
  const encode = "-c:v libx264 -preset veryfast -tune zerolatency -pix_fmt yuv420p -g 60";
  const shift = Number.isFinite(offset) && offset > 0 ? Math.min(offset, longestOffset) : 0;
  return [
    ..."-hide_banner -loglevel warning -progress pipe:1 -fflags +genpts".split(" "),
    ...["-f", inputFormat === "mp4" ? "mp4" : "matroska", "-i", "pipe:0"],
    ...(videoIsH264 ? "-c:v copy" : encode).split(" "),
    ..."-c:a aac -b:a 128k -ar 48000".split(" "),
    ...(shift ? ["-output_ts_offset", shift.toFixed(3)] : []),
    ...["-f", "flv", address],
  ];
}

/** One "key=value" line; what can't be read leaves the figure as it was. */
export function readProgress(progress: RtmpProgress, line: string) {
  const [key = "", value = ""] = line.trim().split("=");
  const number = Number.parseFloat(value);
  if (key === "progress") progress.at = Date.now();
  else if (!Number.isFinite(number)) return;
  else if (key === "bitrate") progress.kbps = Math.round(number);
  else if (key === "total_size") progress.totalBytes = number;
  else if (key === "speed") progress.speed = number;
  else if (key === "drop_frames") progress.droppedFrames = number;
}

const lastLines = ({ errors, address }: Push) => withoutKey(errors.trim().split("\n").slice(-6).join(" | "), address);

/** The last part of the path, with its query, is the stream key. */
function withoutKey(text: string, address: string) {
  const [path = ""] = address.split("?");
  return text.replaceAll(address.slice(path.replace(/\/+$/, "").lastIndexOf("/") + 1), "***");
}
