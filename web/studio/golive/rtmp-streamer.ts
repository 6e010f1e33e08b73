import { inject, NgZone, Service } from "@angular/core";
import type { DesktopBridge, RtmpProgress } from "../../../protocol/bridge.ts";
import { desktopBridge, reasonOfApp } from "../../core/bridge.ts";
import { type Output, type OutputState, stopped, wasStopped } from "./output.ts";
import { leastBitrate } from "./quality.ts";

/** The first that the browser records is used. H.264 needn't be encoded again; Matroska gives a piece each second. */
export const RTMP_RECORDING_TYPES = [
  "video/x-matroska;codecs=avc1.640028,opus",
  "video/mp4;codecs=avc1,mp4a.40.2",
  "video/mp4;codecs=avc1",
  "video/webm;codecs=h264,opus",
  "video/webm;codecs=vp8,opus",
  "video/webm;codecs=vp9,opus",
  "video/webm",
];

const chunkLength = 1000;
/** Milliseconds after which it counts as live, as a refused key only ends it a moment after its first bytes. */
const proof = 1000;
const startPatience = 20_000;
/** Milliseconds between two looks, while it starts and after that. */
const lookEvery = { starting: 200, live: 2000 };
/** The lowest speed of a line that keeps up; 1 is real time. */
const enoughSpeed = 0.9;
const manySlow = 3;
/** Milliseconds that a piece may wait. A line that stood still for less makes up for it by itself. */
const longWait = 5000;
/** Milliseconds by which the wait has become shorter on a line that is catching up. */
const caughtUp = 1500;
/** Milliseconds without a word of the encoder after which the line stands still, and a lower bitrate is no help. */
const standstill = 5000;

class StreamFields {
  error = "";
  /** "copy" when the platform gets the pictures as they were recorded. */
  encoding = "";
  mimeType = "";
  chunksSent = 0;
  bytesSent = 0;
  /** Chunks in a row that came while another one was still waiting. */
  backpressureChunks = 0;
  consecutiveSlow = 0;
  uploadKbps = 0;
  encodeSpeed = 0;
  droppedFrames = 0;
  /** Milliseconds that the oldest piece has waited for the line. */
  waited = 0;
  /** The longest that a piece has waited since none had to wait for long. */
  longestWait = 0;
  /** When the encoder last told how it does. */
  toldAt = 0;
}

/** Sends the composed stream to a platform's RTMP address, through the desktop app. */
@Service()
export class RtmpStreamer extends StreamFields implements Output {
  readonly #bridge = desktopBridge();
  readonly #zone = inject(NgZone);
  state: OutputState = "idle";
  #push: Push | null = null;
  /** The last push, as the next one begins when it has sent everything. */
  #ended: Promise<string> = Promise.resolve("");

  get supported() {
    return this.#bridge !== undefined && "MediaRecorder" in window;
  }

  get isLive() {
    return this.state === "live";
  }

  /**
   * Resolves when the platform has the picture. Rejects with words for the user. `elapsed`: seconds since the stream
   * first began, after an interruption, as its clock must never go back.
   */
  async start(stream: MediaStream, serverUrl: string, streamKey: string, kbps: number, elapsed = 0) {
    if (this.state === "live" || this.state === "starting") return;
    if (!this.#bridge || !this.supported) throw new Error("RTMP streaming is only available in the desktop app.");
    const rtmpUrl = destinationOf(serverUrl, streamKey);
    const mimeType = RTMP_RECORDING_TYPES.find((type) => MediaRecorder.isTypeSupported(type));
    if (!mimeType) throw new Error("This build cannot record the stream for RTMP.");
    Object.assign(this, new StreamFields(), { state: "starting", mimeType });
    const push = (this.#push = new Push(this.#bridge, elapsed > 0));
    push.answered = (answer, size) => this.#chunkSent(push, answer, size);
    try {
      await this.#ended;
      this.#expect(push);
      const { encoding } = await push.open({
        rtmpUrl,
        videoIsH264: /avc1|h264/i.test(mimeType),
        inputFormat: rtmpInputFormat(mimeType),
        timestampOffset: elapsed,
      });
      this.#expect(push);
      this.encoding = encoding;
      const weight = { videoBitsPerSecond: 1000 * Math.max(leastBitrate, kbps), audioBitsPerSecond: 128_000 };
      const options = { mimeType, ...weight, videoKeyFrameIntervalDuration: 2000 };
      this.#zone.runOutsideAngular(() => push.record(stream, options));
      await this.#zone.runOutsideAngular(() => this.#untilLive(push));
      console.log(`RTMP: streaming (${mimeType}, ${encoding})`);
      void this.#zone.runOutsideAngular(() => this.#watch(push));
    } catch (error) {
      if (!wasStopped(error)) await this.#fail(push, wordsOf(error));
      throw wasStopped(error) ? error : new Error(this.error, { cause: error });
    }
  }

  /** Stops, and never rejects. What was recorded before still arrives. */
  async stop() {
    const push = this.#push;
    this.#push = null;
    if (this.state !== "error") this.state = "idle";
    if (push) this.#ended = push.end();
    await this.#ended;
  }

  troubleOf() {
    const { isLive, encodeSpeed, consecutiveSlow, uploadKbps } = this;
    const isBehind = encodeSpeed > 0 ? encodeSpeed < enoughSpeed : consecutiveSlow >= manySlow;
    if (!isLive || !(isBehind || this.lineKbps)) return null;
    return `uplink at ${String(uploadKbps)} kbps (${encodeSpeed.toFixed(2)}x realtime)`;
  }

  get lineKbps() {
    const isCatchingUp = this.waited < this.longestWait - caughtUp;
    const isStill = Date.now() - this.toldAt > standstill;
    return this.waited < longWait || isCatchingUp || isStill ? 0 : this.uploadKbps;
  }

  #expect(push: Push) {
    if (push !== this.#push) throw stopped();
  }

  async #untilLive(push: Push) {
    const startedAt = Date.now();
    let arrivesSince = 0;
    for (;;) {
      push.hurry();
      const progress = await this.#look(push);
      if (progress.totalBytes > 0 && this.chunksSent > 0) arrivesSince ||= Date.now();
      if (arrivesSince && Date.now() - arrivesSince >= proof) break;
      if (Date.now() - startedAt > startPatience)
        throw new Error("The server didn't accept the stream. Check its address.");
      await wait(lookEvery.starting);
    }
    this.state = "live";
  }

  async #watch(push: Push) {
    try {
      for (;;) {
        await wait(lookEvery.live);
        await this.#look(push);
      }
    } catch (error) {
      if (!wasStopped(error)) await this.#fail(push, wordsOf(error));
    }
  }

  /** Asks the encoder how it does. Rejects when that or the recorder has stopped. */
  async #look(push: Push): Promise<RtmpProgress> {
    const progress = await push.bridge.getRtmpStats();
    this.#expect(push);
    push.expectRecording();
    if (!progress) throw new Error("The encoder stopped accepting data - the connection may have dropped.");
    const { kbps, speed, droppedFrames, totalBytes, waited, at } = progress;
    Object.assign(this, { uploadKbps: kbps, encodeSpeed: speed, droppedFrames, waited, toldAt: at });
    this.longestWait = waited < longWait ? 0 : Math.max(waited, this.longestWait);
    if (totalBytes) this.bytesSent = totalBytes;
    return progress;
  }

  #chunkSent(push: Push, answer: "ok" | "slow" | "closed", size: number) {
    if (push !== this.#push || answer === "closed") return; // the next look notices when it has closed
    this.chunksSent++;
    this.bytesSent += size;
    this.consecutiveSlow = answer === "slow" ? this.consecutiveSlow + 1 : 0;
    if (answer === "slow") this.backpressureChunks++;
  }

  async #fail(push: Push, message: string) {
    if (push !== this.#push) return;
    const wasLive = this.isLive || push.isResumed;
    this.#push = null;
    this.state = "error";
    this.error = message;
    this.#ended = push.end();
    this.error = reasonOfEncoder(await this.#ended, wasLive) ?? message;
    console.error("RTMP:", this.error);
  }
}

const wordsOf = (error: unknown) => reasonOfApp(error, error instanceof Error ? error.message : String(error));

const wait = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));

/** An encoder of the desktop app, with the recorder that feeds it. */
class Push {
  readonly bridge: DesktopBridge;
  /** Whether the platform had the stream before, and may still hold its old connection. */
  readonly isResumed: boolean;
  answered: (answer: "ok" | "slow" | "closed", size: number) => void = () => {};
  /** Whether the app has an encoder for it. */
  #opened: Promise<boolean> = Promise.resolve(false);
  #recorder: MediaRecorder | undefined;
  #recorderError = "";
  /** The last write, as chunks have to go one after the other. */
  #writes: Promise<void> = Promise.resolve();

  constructor(bridge: DesktopBridge, isResumed: boolean) {
    this.bridge = bridge;
    this.isResumed = isResumed;
  }

  open(start: Parameters<DesktopBridge["startRtmpStream"]>[0]) {
    const opening = this.bridge.startRtmpStream(start);
    this.#opened = opening.then(
      () => true,
      () => false,
    );
    return opening;
  }

  record(stream: MediaStream, options: MediaRecorderOptions) {
    const recorder = (this.#recorder = new MediaRecorder(stream, options));
    recorder.ondataavailable = ({ data }) => {
      if (data.size) this.#writes = this.#writes.then(() => this.#write(data));
    };
    recorder.onerror = ({ error }) => (this.#recorderError = (error as Error | undefined)?.message ?? "");
    recorder.start(chunkLength);
  }

  /** Throws when the recorder has stopped, as it does by itself after an error. */
  expectRecording() {
    if (this.#recorder?.state === "inactive") throw new Error(this.#recorderError || "Recording for RTMP failed.");
  }

  /** Sends what there is, as the encoder connects after a few pictures and needn't wait for a whole chunk. */
  hurry() {
    if (this.#recorder?.state === "recording") this.#recorder.requestData();
  }

  /** Ends it, and resolves with the encoder's last words when everything has gone through. */
  async end() {
    const recorder = this.#recorder;
    if (recorder && recorder.state !== "inactive") {
      const last = new Promise((done) => recorder.addEventListener("stop", done, { once: true }));
      recorder.stop();
      await last;
    }
    await this.#writes;
    if (!(await this.#opened)) return "";
    try {
      return (await this.bridge.stopRtmpStream())?.log ?? "";
    } catch (error) {
      console.warn("RTMP: stop failed", error);
      return "";
    }
  }

  async #write(chunk: Blob) {
    try {
      this.answered(await this.bridge.writeRtmpChunk(new Uint8Array(await chunk.arrayBuffer())), chunk.size);
    } catch (error) {
      console.warn("RTMP: chunk failed", error);
    }
  }
}

/** The stream key is the last part of the address. */
export function destinationOf(serverUrl: string, streamKey: string) {
  const server = serverUrl.trim().replace(/\/+$/, "");
  if (!server) throw new Error("Enter the RTMP server URL.");
  const key = streamKey.trim();
  return key ? `${server}/${key}` : server;
}

export const rtmpInputFormat = (mimeType: string) => (mimeType.startsWith("video/mp4") ? "mp4" : "matroska");

/** What the encoder's last words mean for the user; null if they are only for engineers. */
export function reasonOfEncoder(log: string, wasLive: boolean) {
  if (/unknown encoder/i.test(log))
    return "This computer's FFmpeg can't encode the stream. On Fedora install the package ffmpeg of RPM Fusion.";
  if (/resolve hostname|refused|handshake|unreachable|no route/i.test(log))
    return wasLive ? "The server can't be reached." : "No streaming server answers at this address. Check it.";
  if (/end of file|broken pipe|reset by peer|input\/output|timed out|server error|denied|unauthori/i.test(log))
    return wasLive ? "The connection to the server was lost." : "The server refused the stream. Check the stream key.";
  return null;
}
