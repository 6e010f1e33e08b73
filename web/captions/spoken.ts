import { voiceLevel } from "../room/client/voice-level.ts";
import { floatToPcm16 } from "./live-session.ts";

/** Tenths of a second that are sent around speech. A sentence ends after two seconds of silence at most. */
const silence = { before: 5, after: 25 };

/** Drops silence between words: sending it would slow the camera, and use up the speaker's minutes. */
export class Spoken {
  #before: Int16Array[] = [];
  #left = 0;

  /** Takes a chunk, and returns what to send now. */
  push(chunk: Float32Array) {
    const loudness = Math.sqrt(chunk.reduce((sum, sample) => sum + sample * sample, 0) / chunk.length);
    const chunks = [...this.#before, floatToPcm16(chunk)];
    this.#left = voiceLevel(20 * Math.log10(loudness)) ? silence.after + 1 : this.#left - 1;
    this.#before = this.#left > 0 ? [] : chunks.slice(-silence.before);
    return this.#left > 0 ? chunks : [];
  }
}
