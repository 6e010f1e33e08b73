import { WebSocket } from "ws";
import { speechFormat, type SpeechAnswer } from "../../protocol/speech.ts";
import type { Listening, SpeechEngine } from "./speech-engine.ts";

/** Passes speech on to an outside service. Its key stays here, and it is only asked for the text of speech. */
export class OutsideEngine implements SpeechEngine {
  readonly model: string;
  readonly languageCodes: string[] = [];
  readonly #address: URL;

  constructor(address: string, key: string, model: string) {
    this.model = model;
    this.#address = new URL(address);
    this.#address.searchParams.set("key", key);
  }

  listen(answer: (message: SpeechAnswer) => void, ended: () => void): Listening {
    const service = new WebSocket(this.#address, { maxPayload: 1_000_000, handshakeTimeout: 10_000 });
    let isClosed = false;
    let failure = "";
    const send = (message: object) => {
      if (service.readyState === WebSocket.OPEN) service.send(JSON.stringify(message));
    };
    service.on("open", () =>
      send({
        setup: {
          model: `models/${this.model}`,
          generationConfig: { responseModalities: ["TEXT"] },
          inputAudioTranscription: {},
        },
      }),
    );
    service.on("message", (data) => {
      try {
        answer(JSON.parse((data as Buffer).toString()) as SpeechAnswer);
      } catch {
        // no message of the service
      }
    });
    service.on("error", ({ message }) => (failure = message));
    service.on("close", (code, reason) => {
      if (isClosed) return;
      // It takes the line also with a wrong key, and then hangs up.
      console.warn("speech: the service doesn't listen:", failure || `${String(code)} ${reason.toString()}`);
      ended();
    });
    return {
      hear: (sound) => send({ realtimeInput: { audio: { data: sound.toString("base64"), mimeType: speechFormat } } }),
      end: () => send({ realtimeInput: { audioStreamEnd: true } }),
      close: () => {
        isClosed = true;
        service.close();
      },
    };
  }

  close() {}
}
