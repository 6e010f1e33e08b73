/*
 * Captures a microphone's track and hands it on as chunks of 16-bit samples. Blocks arrive from an
 * audio worklet, or from a script processor where the worklet fails. Both ways end in `#hear`,
 * which resamples a block, cuts it to one size and passes the chunks through `Spoken` to the
 * callback. `running` is set before the wait for the worklet's module and cleared by `stop`, so
 * blocks that come after stopping are dropped.
 */
import { speechRate } from "../../protocol/speech.ts";
import { resumeWhenSeen } from "../room/media/resume-when-seen.ts";
import { Spoken } from "./spoken.ts";

const processor = "CcPcmCapture";

/** Cuts a stream of samples into chunks of one size. */
export class SampleChunker {
  readonly chunkSamples: number;
  parts: Float32Array[] = [];
  length = 0;

  constructor(chunkSamples: number) {
    this.chunkSamples = chunkSamples;
  }

  /** Returns the chunks that are complete now: views, to be used at once. */
  push(block: Float32Array) {
    const chunks: Float32Array[] = [];
    if (!block.length) return chunks;
    // The block is kept without a copy, so whoever hands it over must not write to it afterwards.
    this.parts.push(block);
    this.length += block.length;
    // With chunks of 1600, 1000 samples waiting and a block of 2500, the 3500 give two chunks and
    // leave 300 for the next call.
    while (this.length >= this.chunkSamples) {
      const all = this.flatten();
      chunks.push(all.subarray(0, this.chunkSamples));
      const rest = all.subarray(this.chunkSamples);
      this.parts = rest.length ? [rest] : [];
      this.length = rest.length;
    }
    return chunks;
  }

  reset() {
    this.parts = [];
    this.length = 0;
  }

  flatten() {
    const [only] = this.parts;
    // A single part is returned as it is, which spares a copy; chunks then share its memory.
    if (only && this.parts.length === 1) return only;
    const all = new Float32Array(this.length);
    let at = 0;
    for (const part of this.parts) {
      all.set(part, at);
      at += part.length;
    }
    return all;
  }
}

/**
 * Turns a microphone's track into what the speech recognition takes: 16 bits, 16 kHz, a tenth of a second at a time.
 */
export class CaptionAudioCapture {
  readonly onChunk: (samples: Int16Array) => void;
  readonly chunker = new SampleChunker(speechRate / 10);
  ctx: AudioContext | null = null;
  source: MediaStreamAudioSourceNode | null = null;
  worklet: AudioWorkletNode | null = null;
  /** For browsers without worklets. */
  script: ScriptProcessorNode | null = null;
  /** Silent: keeps `script` running. */
  sink: GainNode | null = null;
  running = false;
  readonly #spoken = new Spoken();

  constructor(onChunk: (samples: Int16Array) => void) {
    this.onChunk = onChunk;
  }

  async start(track: MediaStreamTrack) {
    if (!("AudioContext" in globalThis)) throw new Error("This browser has no Web Audio support.");
    const { ctx, source } = this.#open(new MediaStream([track]));
    if (ctx.state === "suspended") void ctx.resume().catch(() => {}); // it may never resolve without a sound output
    resumeWhenSeen(ctx);
    this.running = true;
    try {
      await ctx.audioWorklet.addModule("/assets/captions/pcm-capture.js");
      this.worklet = new AudioWorkletNode(ctx, processor);
      this.worklet.port.onmessage = ({ data }: MessageEvent<Float32Array>) => this.#hear(data);
      source.connect(this.worklet);
    } catch (error) {
      // `stop` has closed the context by then, so the fallback must not be built on it.
      if (!this.running) return; // stopped meanwhile
      console.warn("[CC] stt: no audio worklet, the script processor takes over", error);
      this.worklet = null;
      this.#captureByScript(ctx, source);
    }
  }

  stop() {
    this.running = false;
    if (this.worklet) this.worklet.port.onmessage = null;
    if (this.script) this.script.onaudioprocess = null;
    for (const node of [this.source, this.worklet, this.script, this.sink]) node?.disconnect();
    void this.ctx?.close().catch(() => {});
    this.ctx = this.source = this.worklet = this.script = this.sink = null;
    this.chunker.reset();
  }

  /** Opens the microphone at the recognition's rate, or at the browser's own, as old versions of Firefox need. */
  #open(stream: MediaStream) {
    const connect = (ctx: AudioContext) => {
      this.ctx = ctx;
      this.source = ctx.createMediaStreamSource(stream);
      return { ctx, source: this.source };
    };
    try {
      return connect(new AudioContext({ sampleRate: speechRate }));
    } catch {
      // `connect` stores the context before it makes the source, so one whose source was refused
      // can still be closed here.
      void this.ctx?.close().catch(() => {});
      return connect(new AudioContext());
    }
  }

  #captureByScript(ctx: AudioContext, source: MediaStreamAudioSourceNode) {
    this.script = ctx.createScriptProcessor(2048, 1, 1);
    // Copied because the browser may reuse the event's buffer, while the chunker holds on to what
    // doesn't fill a chunk yet.
    this.script.onaudioprocess = ({ inputBuffer }) => this.#hear(inputBuffer.getChannelData(0).slice());
    this.sink = new GainNode(ctx, { gain: 0 });
    source.connect(this.script).connect(this.sink).connect(ctx.destination);
  }

  #hear(samples: Float32Array) {
    if (!this.running || !this.ctx) return;
    for (const chunk of this.chunker.push(resampleLinear(samples, this.ctx.sampleRate, speechRate)))
      for (const said of this.#spoken.push(chunk)) this.onChunk(said);
  }
}

export function resampleLinear(block: Float32Array, from: number, to: number) {
  if (from === to || !block.length) return block;
  const ratio = from / to;
  // From 48000 to 16000 the ratio is 3, so 2048 samples give 682. From 44100 it is 2.75625: the
  // value at index 1 takes about 24 percent of sample 2 and 76 percent of sample 3.
  return Float32Array.from({ length: Math.floor(block.length / ratio) }, (_, index) => {
    const position = index * ratio;
    const before = Math.floor(position);
    // When the rate goes up, the last positions lie beyond the last sample, which then stands in
    // for its missing neighbour.
    const after = Math.min(before + 1, block.length - 1);
    const share = position - before;
    return (block[before] ?? 0) * (1 - share) + (block[after] ?? 0) * share;
  });
}
