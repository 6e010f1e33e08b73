/*
 * Records the composed stream into memory and offers the result as a download. A recorder that is
 * set means a clip is running, so a second start does nothing. A clip ends by being stopped,
 * downloaded or dropped, and each way clears the recorder, the chunks and the timer together.
 */
import { inject, NgZone, Service } from "@angular/core";
import { download } from "../../core/export/download.ts";
import { Composition } from "./composition.ts";
import { RTMP_RECORDING_TYPES } from "./rtmp-streamer.ts";

/**
 * In order of preference: the first type that the browser supports is used. With none of them, the
 * browser picks the format and the bitrates itself.
 */
const types = [RTMP_RECORDING_TYPES[3], "video/webm;codecs=vp9,opus", "video/webm;codecs=vp8,opus", "video/webm"];
/** Milliseconds of the longest clip, as it is kept in memory. */
const longest = 10 * 60_000;
const bitrates = { videoBitsPerSecond: 4_000_000, audioBitsPerSecond: 128_000 };

/** A short recording of the composed stream, to see beforehand what a platform would get. */
@Service()
export class TestClip {
  readonly #composition = inject(Composition);
  readonly #zone = inject(NgZone);
  #recorder: MediaRecorder | null = null;
  #chunks: Blob[] = [];
  #end: ReturnType<typeof setTimeout> | undefined;

  get recording() {
    return this.#recorder !== null;
  }

  startTestRecording() {
    const { stream } = this.#composition;
    if (!stream || this.recording) return;
    const mimeType = types.find((type) => type && MediaRecorder.isTypeSupported(type));
    // The handler below holds on to this very array, so data that arrives late can't end up in the
    // next clip.
    const chunks: Blob[] = (this.#chunks = []);
    // A chunk comes every second, and none of them should set off Angular's change detection.
    this.#zone.runOutsideAngular(() => {
      const recorder = (this.#recorder = new MediaRecorder(stream, mimeType ? { mimeType, ...bitrates } : {}));
      recorder.ondataavailable = ({ data }) => {
        if (data.size) chunks.push(data);
      };
      recorder.start(1000);
    });
    this.#end = setTimeout(() => void this.downloadTestClip(), longest); // it was forgotten
  }

  async stopTestRecording() {
    // Both are taken before `#forget` clears the fields. As that happens before any waiting, a
    // second call meanwhile gets null.
    const [recorder, chunks] = [this.#recorder, this.#chunks];
    if (!recorder) return null;
    this.#forget();
    if (recorder.state !== "inactive") {
      // The recorder hands over its last data before its "stop" event, so the clip is complete
      // only after this wait.
      const stopped = new Promise((done) => recorder.addEventListener("stop", done, { once: true }));
      recorder.stop();
      await stopped;
    }
    return new Blob(chunks, { type: recorder.mimeType || "video/webm" });
  }

  async downloadTestClip() {
    const clip = await this.stopTestRecording();
    if (!clip) return;
    const extension = clip.type.startsWith("video/mp4") ? "mp4" : "webm";
    download(clip, `vimo-merged-stream-${new Date().toISOString().replace(/[:.]/g, "-")}.${extension}`);
  }

  /** Ends it without a file. */
  drop() {
    if (this.#recorder && this.#recorder.state !== "inactive") this.#recorder.stop();
    this.#forget();
  }

  #forget() {
    // Otherwise the timer of this clip would cut a later one short.
    clearTimeout(this.#end);
    this.#recorder = null;
    this.#chunks = [];
  }
}
