/*
 * Measures the local speech recognition by playing a recording to it at the speed of real speech.
 * One engine serves all the steps in turn: getting ready, one speaker for delays and processor
 * time, then five speakers at once for memory. The processor's use is taken as a difference
 * between two readings, so what loading costs stays out of it.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { englishModel, speechLibrary } from "../../backend/speech/english.ts";
import { LocalEngine } from "../../backend/speech/local-engine.ts";
import type { SpeechAnswer } from "../../protocol/speech.ts";

/**
 * Bytes in a tenth of a second: 1600 samples of 16 bits, which makes 16,000 samples a second.
 */
const tenth = 3200;
/**
 * The samples of a plain WAV file begin after a header of 44 bytes.
 */
const speech = readFileSync(join(import.meta.dirname, "../media/speech.wav")).subarray(44);
/** The chunks in which somebody speaks. */
const spoken = Array.from({ length: Math.floor(speech.length / tenth) }, (_, index) => index).filter((index) => {
  // slice() copies the bytes to a buffer of their own, because an Int16Array can't begin at an odd
  // offset of a shared one.
  const samples = new Int16Array(
    speech.buffer.slice(speech.byteOffset + index * tenth, speech.byteOffset + (index + 1) * tenth),
  );
  return Math.max(...samples) > 1500;
});

/** Speaks as fast as people do. Resolves with how long the first and the last word take until they can be read. */
async function speak(engine: LocalEngine) {
  const read = { first: 0, whole: 0 };
  const said = { first: 0, last: 0 };
  const listening = engine.listen(
    (answer: SpeechAnswer) => {
      // An answer with a transcription marks the whole sentence, other content the first words.
      // Only the first time of each is kept.
      if (!("serverContent" in answer)) return;
      if ("inputTranscription" in answer.serverContent) read.whole ||= performance.now();
      else read.first ||= performance.now();
    },
    () => {},
    "a host",
  );
  const start = performance.now();
  for (let index = 0; index * tenth < speech.length; index++) {
    // Each chunk is due at a time counted from the start, so delays don't add up: chunk 7 is due
    // after 700 ms, and a late one goes out at once.
    await setTimeout(Math.max(0, start + index * 100 - performance.now()));
    listening.hear(speech.subarray(index * tenth, (index + 1) * tenth));
    if (index === spoken[0]) said.first = performance.now();
    if (index === spoken.at(-1)) said.last = performance.now();
  }
  while (!read.whole) await setTimeout(10);
  listening.close();
  return { first: read.first - said.first, whole: read.whole - said.last };
}

/** The recogniser's use of a core, in seconds, and of memory, in megabytes. */
function costOf(engine: LocalEngine) {
  const process = `/proc/${String(engine.processId)}`;
  // The program's name may contain spaces, so the split comes after its closing bracket. Items 11
  // and 12 of the rest are the times in the program and in the system, in hundredths of a second.
  const [, numbers = ""] = readFileSync(`${process}/stat`, "utf8").split(") ");
  const [inProgram = 0, inSystem = 0] = numbers.split(" ").slice(11, 13).map(Number);
  const [, kilobytes] = /VmRSS:\s+(\d+)/.exec(readFileSync(`${process}/status`, "utf8")) ?? [];
  return { work: (inProgram + inSystem) / 100, memory: Number(kilobytes) / 1024 };
}

/** Captions made on this machine. */
export async function measure() {
  const library = speechLibrary();
  if (!library) return [{ name: "Captions", value: "the speech recognition is not installed" }];
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  const engine = new LocalEngine(library, englishModel(folder) ?? "", ["en-US"]);
  const started = performance.now();
  // A listener that ends without a sound: its first answer shows that the engine is ready.
  await new Promise<void>((ready) =>
    engine
      .listen(
        () => ready(),
        () => {},
        "a host",
      )
      .end(),
  );
  const ready = performance.now() - started;
  const before = costOf(engine);
  const { first, whole } = await speak(engine);
  // Fifty chunks are five seconds, so two seconds of work would give 0.40 cores.
  const work = (costOf(engine).work - before.work) / (speech.length / tenth / 10);
  // Only the load matters here. The times are dropped, and memory is read while the engine is
  // still open.
  await Promise.all(Array.from({ length: 5 }, () => speak(engine)));
  const { memory } = costOf(engine);
  engine.close();
  rmSync(folder, { recursive: true });
  return [
    { name: "Captions: recognition ready", value: `${ready.toFixed(0)} ms` },
    { name: "Captions: first word read after it began", value: `${first.toFixed(0)} ms` },
    { name: "Captions: whole sentence after its last word", value: `${whole.toFixed(0)} ms` },
    { name: "Captions: processor for one who speaks", value: `${work.toFixed(2)} cores` },
    { name: "Captions: memory with five who speak", value: `${memory.toFixed(0)} MB` },
  ];
}
