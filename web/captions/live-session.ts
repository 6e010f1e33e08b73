/*
 * Runs one web socket to the speech service from the handshake to its end. `open` connects, sends
 * the setup and resolves only when the service confirms it; audio is sent from then on. Incoming
 * messages and the close event pass through one promise chain, and `handleMessage` turns the
 * transcription fields into partial and final texts for the hooks. `partialText` is open to the
 * owner of the session, who may read and empty it.
 */
import type { CaptionSessionConfig } from "../../protocol/rest/caption-calls.ts";
import { speechFormat } from "../../protocol/speech.ts";

export interface LiveSessionHooks {
  /** Called with the unfinished sentence. */
  onPartial(session: LiveTranscriptionSession, text: string): void;
  /**
   * Called with a finished sentence. `partialText` is already empty by then.
   */
  onFinal(session: LiveTranscriptionSession, text: string): void;
  /** Called when the session is closed, but not before it is known whether it opened. */
  onClose(session: LiveTranscriptionSession, code: number | undefined, reason: string, wasActive: boolean): void;
  /** Called when the service is about to end the session. */
  onGoAway?(session: LiveTranscriptionSession, timeLeftMs: number | null): void;
}

interface OpenOptions {
  now?: () => number;
  socketFactory?: (address: string) => WebSocket;
  setupTimeoutMs?: number;
}

interface Message {
  setupComplete?: unknown;
  goAway?: { timeLeft?: unknown };
  serverContent?: {
    interimInputTranscription?: { text?: unknown };
    inputTranscription?: { text?: unknown };
    turnComplete?: unknown;
  };
}

/** One web socket to the speech recognition: sound out, text in. */
export class LiveTranscriptionSession {
  readonly id: string;
  readonly hooks: LiveSessionHooks;
  readonly now: () => number;
  /**
   * Audio is sent only while this is "active". `close()` sets "closing", and the close event or a
   * failed opening sets "ended".
   */
  status: "connecting" | "active" | "closing" | "ended" = "connecting";
  /** The text since the last finished sentence. */
  partialText = "";
  /**
   * Taken when the socket is created, so the handshake counts towards the session's age.
   */
  startedAt = 0;
  /** Whether the service marks unfinished texts. */
  usesInterimField = false;
  ws: WebSocket | null = null;
  /**
   * Whether the promise of `open` has been decided. Until then a closed socket rejects that
   * promise; afterwards it is reported through `onClose`.
   */
  settled = false;
  /** Handles messages and the end in the order in which they came. */
  chain = Promise.resolve();

  constructor(id: string, hooks: LiveSessionHooks, now: () => number) {
    this.id = id;
    this.hooks = hooks;
    this.now = now;
  }

  /** Resolves when the service has accepted the session. */
  static open(
    id: string,
    config: CaptionSessionConfig,
    hooks: LiveSessionHooks,
    { now = Date.now, socketFactory = (address) => new WebSocket(address), setupTimeoutMs = 15_000 }: OpenOptions = {},
  ) {
    const session = new LiveTranscriptionSession(id, hooks, now);
    return new Promise<LiveTranscriptionSession>((accepted, refused) => {
      // The token is appended as it is, so the address must end exactly where the token belongs.
      const ws = socketFactory(config.address + config.token);
      session.ws = ws;
      session.startedAt = now();
      // The first outcome wins: once the session is settled, this does nothing. After a time-out
      // the socket's close event still comes and reaches `onClose`, with `wasActive` false.
      const fail = (reason: string) => {
        if (session.settled) return;
        session.settled = true;
        clearTimeout(timer);
        session.status = "ended";
        quietly(() => ws.close());
        refused(new Error(reason));
      };
      const timer = setTimeout(() => fail("Timed out waiting for Gemini to accept the session."), setupTimeoutMs);

      ws.addEventListener("open", () => {
        session.#send({
          setup: {
            model: `models/${config.model}`,
            generationConfig: { responseModalities: ["TEXT"] },
            inputAudioTranscription: { languageCodes: config.languageCodes },
          },
        });
      });
      // Decoding is part of the queued step. Otherwise a Blob that takes longer to read could be
      // overtaken by the next message or by the close event.
      ws.addEventListener("message", ({ data }) =>
        session.#queue(async () => {
          const message = await LiveTranscriptionSession.decode(data);
          // Anything but the confirmation goes to `handleMessage`, and undecodable data is
          // dropped. A second confirmation changes nothing.
          if (!message?.setupComplete) {
            if (message) session.handleMessage(message);
          } else if (!session.settled) {
            session.settled = true;
            clearTimeout(timer);
            session.status = "active";
            accepted(session);
          }
        }),
      );
      ws.addEventListener("close", ({ code, reason }) =>
        session.#queue(() => {
          // Read before the status is overwritten. It is false after `close()`, which has set
          // "closing", so the owner can tell a wanted end from a sudden one.
          const wasActive = session.status === "active";
          session.status = "ended";
          if (session.settled) hooks.onClose(session, code, reason, wasActive);
          else fail(`The speech service closed the session (code ${String(code || "n/a")}${reason && `: ${reason}`})`);
        }),
      );
    });
  }

  /**
   * Sound from before the confirmation or after `close()` is dropped, not kept for later.
   */
  sendAudio(samples: Int16Array) {
    if (this.status !== "active") return;
    this.#send({ realtimeInput: { audio: { data: pcm16ToBase64(samples), mimeType: speechFormat } } });
  }

  /** Says that no more sound comes. The service then finishes what it has heard. */
  endAudio() {
    quietly(() => this.#send({ realtimeInput: { audioStreamEnd: true } }));
  }

  close() {
    this.status = "closing";
    quietly(() => this.ws?.close(1000, "client end"));
  }

  /**
   * A notice that the session ends is handled alone; the rest of that message is not read. Texts
   * come in two ways. Without the interim field, "Hel" and "Hello" in `inputTranscription` are
   * both partial, and `turnComplete` makes "Hello" final. Once an interim text has been seen,
   * `inputTranscription` is itself the finished sentence, and `turnComplete` only empties
   * `partialText`.
   */
  handleMessage({ goAway, serverContent }: Message) {
    if (goAway) {
      this.hooks.onGoAway?.(this, millisecondsOf(goAway.timeLeft));
      return;
    }
    const interim = serverContent?.interimInputTranscription?.text;
    if (typeof interim === "string") {
      this.usesInterimField = true;
      this.#soFar(interim);
    }
    const text = serverContent?.inputTranscription?.text;
    if (typeof text === "string") {
      if (this.usesInterimField) this.#whole(text);
      else this.#soFar(text);
    }
    if (serverContent?.turnComplete) {
      if (!this.usesInterimField && this.partialText) this.#whole(this.partialText);
      this.partialText = "";
    }
  }

  /**
   * Gives null for whatever isn't a JSON object: broken text, a bare number, or data of another
   * type. The caller skips it.
   */
  static async decode(data: unknown): Promise<Message | null> {
    try {
      const text = data instanceof Blob ? await data.text() : data instanceof ArrayBuffer ? utf8.decode(data) : data;
      const message: unknown = typeof text === "string" ? JSON.parse(text) : null;
      return typeof message === "object" ? message : null;
    } catch {
      return null;
    }
  }

  /**
   * The text replaces the earlier one and is not appended: each partial holds the whole sentence
   * so far.
   */
  #soFar(text: string) {
    this.partialText = text;
    this.hooks.onPartial(this, text);
  }

  /**
   * Empties `partialText` before the hook runs, so that whoever settles the session later doesn't
   * deliver the sentence again.
   */
  #whole(text: string) {
    this.partialText = "";
    this.hooks.onFinal(this, text);
  }

  /**
   * A message for a socket that isn't open is dropped without an error.
   */
  #send(message: object) {
    if (this.ws?.readyState === WebSocket.OPEN) this.ws.send(JSON.stringify(message));
  }

  /**
   * The catch belongs to each step. Without it, one failed step would leave the chain rejected,
   * and no later message or close event would be handled.
   */
  #queue(step: () => void | Promise<void>) {
    this.chain = this.chain.then(step).catch((error: unknown) => console.error("[CC] stt: message failed", error));
  }
}

const utf8 = new TextDecoder();

function quietly(step: () => void) {
  try {
    step();
  } catch {
    // the socket is gone already
  }
}

/** A duration as the service writes it: "2.5s", seconds, or an object with seconds and nanos. */
function millisecondsOf(duration: unknown) {
  if (typeof duration === "string") {
    // "2.5s" gives 2500. A text without the "s", such as "2.5", gives null.
    const [, seconds] = /^\s*(\d+(?:\.\d+)?)s\s*$/.exec(duration) ?? [];
    return seconds ? Math.round(Number(seconds) * 1000) : null;
  }
  if (typeof duration === "number") return Number.isFinite(duration) ? Math.round(duration * 1000) : null;
  const { seconds, nanos = 0 } = (duration ?? {}) as { seconds?: unknown; nanos?: unknown };
  // Seconds may be text: "3" with 500,000,000 nanos gives 3500. Missing seconds become NaN and so
  // null, even if there are nanos.
  const time = Number(seconds ?? NaN) * 1000 + Number(nanos) / 1_000_000;
  return Number.isFinite(time) ? Math.round(time) : null;
}

/**
 * Limits each sample to -1..1 first, since a larger one would wrap round in 16 bits. The two
 * halves differ in size: -1 becomes -32768 and 1 becomes 32767. Fractions are cut off, so 0.5
 * becomes 16383.
 */
export const floatToPcm16 = (samples: Float32Array) =>
  Int16Array.from(samples, (sample) => {
    const limited = Math.max(-1, Math.min(1, sample));
    return limited * (limited < 0 ? 32_768 : 32_767);
  });

/**
 * Takes offset and length along, so that a view into a larger buffer encodes only its own samples.
 */
export function pcm16ToBase64({ buffer, byteOffset, byteLength }: Int16Array) {
  const bytes = new Uint8Array(buffer, byteOffset, byteLength);
  let text = "";
  // The bytes are spread into arguments, whose number an engine limits, hence the portions. 70,000
  // bytes go in three: 32,768, 32,768 and 4464.
  for (let from = 0; from < bytes.length; from += 32_768)
    text += String.fromCharCode(...bytes.subarray(from, from + 32_768));
  return btoa(text);
}
