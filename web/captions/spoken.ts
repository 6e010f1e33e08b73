import { voiceLevel } from "../room/client/voice-level.ts";
import { floatToPcm16 } from "./live-session.ts";

/** In chunks of a tenth of a second. The recognition ends a sentence after two seconds of silence at the latest. */
const silence = { before: 5, after: 25 };

/** Lets pass what is said, with a little silence around it: the rest takes the camera's line, and the time of who speaks. */
export class Spoken {
  #before: Int16Array[] = [];
  #left = 0;

  /** What is to be sent now. */
  push(chunk: Float32Array) {
    const loudness = Math.sqrt(chunk.reduce((sum, sample) => sum + sample * sample, 0) / chunk.length);
    const chunks = [...this.#before, floatToPcm16(chunk)];
    this.#left = voiceLevel(20 * Math.log10(loudness)) ? silence.after + 1 : this.#left - 1;
    this.#before = this.#left > 0 ? [] : chunks.slice(-silence.before);
    return this.#left > 0 ? chunks : [];
  }
}
