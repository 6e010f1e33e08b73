import type { SpeechAnswer } from "../../protocol/speech.ts";

/** Turns speech into text: on this machine, or by an outside service. */
export interface SpeechEngine {
  readonly model: string;
  /** Languages to choose from; none where it finds out by itself. */
  readonly languageCodes: string[];
  /** Gets ready, as somebody will speak soon. */
  warmUp?(): void;
  /** Listens to one person, who speaks for the host `among`. `ended` is called when it breaks off by itself. */
  listen(answer: (message: SpeechAnswer) => void, ended: () => void, among: string): Listening;
  close(): void;
}

export interface Listening {
  hear(sound: Buffer): void;
  /** Ends the speech. What was said last still gets its answer. */
  end(): void;
  close(): void;
}
