// Chromium's DevTools protocol over the two pipes that it opens for whoever started it.
import type { Readable, Writable } from "node:stream";

export type Parameters = Record<string, unknown>;
type Listener = (params: never, sessionId: string | undefined) => void;

/**
 * Calls and their answers are paired by id, so answers may arrive in any order. Messages that
 * carry a method name are events and go to listeners instead.
 */
export class DevTools {
  readonly #input: Writable;
  readonly #listeners = new Map<string, Set<Listener>>();
  readonly #pending = new Map<number, PromiseWithResolvers<never>>();
  /**
   * The first id sent is 1, so the fallback 0 in #receive matches no waiting call.
   */
  #lastId = 0;
  #ending = "";

  constructor(input: Writable, output: Readable) {
    this.#input = input;
    for (const pipe of [input, output]) pipe.on("error", () => {}); // whoever started Chromium reports its end
    // Holds the bytes of an unfinished message between chunks. They are decoded only once joined,
    // so a character split across two chunks stays whole.
    let parts: Buffer[] = [];
    output.on("data", (data: Buffer) => {
      // A zero byte ends a message, and a chunk may hold several or none: "a\0b\0c" delivers a and
      // b, while c waits for the next chunk.
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0)) {
        parts.push(data.subarray(0, end));
        this.#receive(Buffer.concat(parts).toString());
        parts = [];
        data = data.subarray(end + 1);
      }
      if (data.length) parts.push(data);
    });
  }

  send<T = unknown>(method: string, params: Parameters = {}, sessionId?: string): Promise<T> {
    if (this.#ending) return Promise.reject(new Error(`${method}: ${this.#ending}`));
    const id = ++this.#lastId;
    const answer = Promise.withResolvers<never>();
    this.#pending.set(id, answer);
    // JSON.stringify leaves out an undefined sessionId, so such a call names no session.
    this.#input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return answer.promise;
  }

  on<T>(event: string, listener: (params: T, sessionId: string | undefined) => void) {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(listener));
  }

  end(reason: string) {
    // Set before the waiting calls are rejected, so that a later send fails at once instead of
    // waiting for an answer.
    this.#ending = reason;
    for (const answer of this.#pending.values()) answer.reject(new Error(reason));
    this.#pending.clear();
  }

  #receive(text: string) {
    const message = JSON.parse(text) as {
      id?: number;
      method?: string;
      params?: never;
      result?: never;
      error?: { message: string };
      sessionId?: string;
    };
    if (message.method) {
      for (const listener of this.#listeners.get(message.method) ?? [])
        listener(message.params as never, message.sessionId);
      return;
    }
    const answer = this.#pending.get(message.id ?? 0);
    this.#pending.delete(message.id ?? 0);
    if (message.error) answer?.reject(new Error(message.error.message));
    else answer?.resolve(message.result as never);
  }
}
