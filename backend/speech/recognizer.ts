// The process that recognises speech for everybody. Started by local-engine.ts.
import type { SpeechAnswer } from "../../protocol/speech.ts";
import { speechRate } from "../../protocol/speech.ts";
import { atMost } from "../brakes/at-most.ts";
import type { Heard, Recognised } from "./local-engine.ts";
import { loadVosk } from "./vosk.ts";
import { written } from "./written.ts";

const [, , library = "", modelFolder = ""] = process.argv;
/** Tenths of a second that are recognised at once. Whoever is behind catches up in steps that still show pauses. */
const largestStep = 5;
/** Chunks that may wait. Only a machine that never catches up has more. */
const mostWaiting = 200;
/** Each host's speakers have a turn before any host has a second one: a hundred in one event take nobody's captions. */
const inTurn = atMost(Number(process.env["UV_THREADPOOL_SIZE"]), Infinity);

const vosk = loadVosk(library);
const model = vosk.openModel(modelFolder);
if (!model) throw new Error(`No speech model in ${modelFolder}`);

class Speaker {
  readonly #answer: (answer: SpeechAnswer) => void;
  readonly #among: string;
  readonly #recognizer = vosk.openRecognizer(model as object, speechRate);
  readonly #waiting: Uint8Array[] = [];
  #isWorking = false;
  #isEnding = false;
  #isClosed = false;
  /** What was last told of this sentence. */
  #told = "";

  constructor(answer: (answer: SpeechAnswer) => void, among: string) {
    this.#answer = answer;
    this.#among = among;
    answer({ setupComplete: {} });
  }

  hear(sound: Uint8Array) {
    this.#waiting.push(sound);
    if (this.#waiting.length > mostWaiting) this.#waiting.shift();
    void this.#work();
  }

  end() {
    this.#isEnding = true;
    void this.#work();
  }

  close() {
    this.#isClosed = true;
    void this.#work();
  }

  async #work() {
    if (this.#isWorking) return;
    this.#isWorking = true;
    while (this.#waiting.length && !this.#isClosed) {
      const hasPaused = await inTurn(this.#among, () =>
        vosk.accept(this.#recognizer, Buffer.concat(this.#waiting.splice(0, largestStep))),
      );
      if (hasPaused) this.#tellWhole(vosk.wholeText(this.#recognizer));
      else this.#tellSoFar(written(vosk.textSoFar(this.#recognizer), false));
    }
    if (this.#isClosed) {
      vosk.closeRecognizer(this.#recognizer);
      return; // left as working, so that nothing touches the recognizer again
    }
    if (this.#isEnding) this.#tellWhole(vosk.lastText(this.#recognizer));
    this.#isEnding = this.#isWorking = false;
  }

  #tellSoFar(text: string) {
    if (text === this.#told) return;
    this.#told = text;
    this.#answer({ serverContent: { interimInputTranscription: { text } } });
  }

  #tellWhole(words: string) {
    const text = written(words, true);
    if (text) this.#answer({ serverContent: { inputTranscription: { text } } });
    else this.#tellSoFar(""); // it was no speech
    this.#told = "";
  }
}

const speakers = new Map<number, Speaker>();
/** Sends a text back. A back end that has just ended doesn't hear it. */
const tell = (recognised: Recognised) => process.send?.(recognised, undefined, undefined, () => {});

process.on("message", ({ session, sound, step, among = "" }: Heard) => {
  if (step === "open") speakers.set(session, new Speaker((answer) => tell({ session, answer }), among));
  const speaker = speakers.get(session);
  if (sound) speaker?.hear(sound);
  if (step === "end") speaker?.end();
  if (step === "close") {
    speaker?.close();
    speakers.delete(session);
  }
});
process.on("disconnect", () => process.exit());
