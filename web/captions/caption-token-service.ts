/*
 * Gets the token and address of a speech recognition session for the caller's place in the room.
 * `getGeminiToken` races the request against a timer, while `#ask` makes the call, completes the
 * address and gives failures a readable message.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { inject, Service } from "@angular/core";
import { captionCalls, type CaptionSessionConfig } from "../../protocol/rest/caption-calls.ts";
import { refusalOf, Remote } from "../core/rest/remote.ts";
import { RoomSession } from "../room/client/session.ts";

const timeLimit = 10_000;

/** Asks the platform for sessions with its speech recognition. */
@Service()
export class CaptionTokenService extends Remote {
  readonly #session = inject(RoomSession);

  getRestUrl = () => `${this.appState.RestUrl}/captions`;

  /** Asks for a token, which opens one session. The address in the answer is complete. */
  async getGeminiToken(eventNumber: string): Promise<CaptionSessionConfig> {
    const { peerId, secret } = this.#session.placeInRoom;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tooLate = new Promise<never>((_, fail) => {
      timer = setTimeout(() => fail(new Error("Timed out asking for a captions token.")), timeLimit);
    });
    try {
      // Losing the race doesn't cancel the request; its late answer is just ignored.
      return await Promise.race([this.#ask({ eventNumber, peerId, secret }), tooLate]);
    } finally {
      clearTimeout(timer);
    }
  }

  async #ask(caller: { eventNumber: string; peerId: string; secret: string }) {
    try {
      const { data } = await this.call(captionCalls.getGeminiToken, caller);
      // The page's address completes a relative `RestUrl`.
      const platform = new URL(this.appState.RestUrl, location.href);
      // Only the leading "http" is replaced, so "https" becomes "wss" and stays encrypted.
      return { ...data, address: new URL(data.address, platform).href.replace(/^http/, "ws") };
    } catch (error) {
      const { message } = refusalOf(error);
      // Without a message from the server the HTTP error goes on unchanged, so its status stays
      // readable.
      if (error instanceof HttpErrorResponse && !message) throw error;
      throw new Error(message ?? "No answer from the server.", { cause: error });
    }
  }
}
