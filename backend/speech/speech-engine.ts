import type { SpeechAnswer } from "../../protocol/speech.ts";

/** Turns speech into text: the one of this machine, or an outside service. */
export interface SpeechEngine {
  readonly model: string;
  /** Empty when it finds out by itself. */
  readonly languageCodes: string[];
  /** Somebody will speak soon. */
  warmUp?(): void;
  /** One person's speech, `among` those of a host. `ended` is called when it breaks off by itself. */
  listen(answer: (message: SpeechAnswer) => void, ended: () => void, among: string): Listening;
  close(): void;
}

export interface Listening {
  hear(sound: Buffer): void;
  /** Nothing more comes: what was said last is answered. */
  end(): void;
  close(): void;
}
