import { type ChildProcess, fork } from "node:child_process";
import { constants, setPriority } from "node:os";
import { join } from "node:path";
import type { SpeechAnswer } from "../../protocol/speech.ts";
import type { Listening, SpeechEngine } from "./speech-engine.ts";

/** A message to the process that recognises. The first one opens the session. */
export interface Heard {
  session: number;
  sound?: Uint8Array;
  step?: "open" | "end" | "close";
  /** In the first message: the host for whom they speak. Speakers of different hosts take turns. */
  among?: string;
}
/** A message from that process. */
export interface Recognised {
  session: number;
  answer: SpeechAnswer;
}

interface Session {
  answer: (message: SpeechAnswer) => void;
  ended: () => void;
}

const program = join(import.meta.dirname, "recognizer.ts");

/** Recognises speech on this machine, in a process of its own, so that no meeting suffers from it. */
export class LocalEngine implements SpeechEngine {
  readonly model = "local";
  readonly languageCodes: string[];
  readonly #library: string;
  readonly #modelFolder: string;
  readonly #idleTime: number;
  readonly #sessions = new Map<number, Session>();
  #count = 0;
  #process: ChildProcess | null = null;
  #idle: NodeJS.Timeout | undefined;

  constructor(library: string, modelFolder: string, languageCodes: string[], idleTime = 60_000) {
    this.#library = library;
    this.#modelFolder = modelFolder;
    this.languageCodes = languageCodes;
    this.#idleTime = idleTime;
  }

  get processId() {
    return this.#process?.pid;
  }

  warmUp() {
    this.#started();
    this.#endWhenIdle();
  }

  listen(answer: Session["answer"], ended: Session["ended"], among: string): Listening {
    const process = this.#started();
    clearTimeout(this.#idle);
    const session = ++this.#count;
    const tell = (message: Omit<Heard, "session">) => {
      // The callback takes the error if the process has just died: `ended` tells of that.
      if (process.connected) process.send({ session, ...message } satisfies Heard, () => {});
    };
    this.#sessions.set(session, { answer, ended });
    tell({ step: "open", among });
    return {
      hear: (sound) => tell({ sound }),
      end: () => tell({ step: "end" }),
      close: () => {
        tell({ step: "close" });
        this.#sessions.delete(session);
        this.#endWhenIdle();
      },
    };
  }

  close() {
    clearTimeout(this.#idle);
    this.#process?.kill("SIGKILL");
    this.#process = null;
  }

  #started() {
    if (this.#process) return this.#process;
    const child = fork(program, [this.#library, this.#modelFolder], {
      serialization: "advanced",
      execArgv: [],
      env: { ...process.env, UV_THREADPOOL_SIZE: "8" }, // eight may speak at once without waiting for each other
    });
    if (child.pid) setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL); // meetings come first
    child.on("message", ({ session, answer }: Recognised) => this.#sessions.get(session)?.answer(answer));
    child.on("error", (error) => console.error("speech:", error));
    child.once("exit", (code, signal) => {
      if (this.#process !== child) return;
      this.#process = null;
      const cutOff = [...this.#sessions.values()];
      this.#sessions.clear();
      if (cutOff.length) console.warn(`speech: the recognition ended (${signal ?? String(code)}), it starts again`);
      for (const { ended } of cutOff) ended();
    });
    return (this.#process = child);
  }

  #endWhenIdle() {
    clearTimeout(this.#idle);
    if (!this.#sessions.size) this.#idle = setTimeout(() => this.close(), this.#idleTime).unref();
  }
}
