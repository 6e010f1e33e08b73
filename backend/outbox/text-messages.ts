import { Refusal } from "../refusal.ts";

/** Passes text messages on to an outside service, which takes `{ to, text }`. */
export class TextMessages {
  readonly #address: string;
  readonly #key: string | undefined;

  constructor(address: string, key: string | undefined) {
    this.#address = address;
    this.#key = key;
  }

  async send(to: string, text: string) {
    const answer = await fetch(this.#address, {
      method: "POST",
      headers: { "content-type": "application/json", ...(this.#key && { authorization: `Bearer ${this.#key}` }) },
      body: JSON.stringify({ to, text }),
      redirect: "error",
      signal: AbortSignal.timeout(15_000),
    }).catch(() => null);
    if (answer?.ok) return;
    console.error("The service for text messages answers", answer?.status ?? "nothing");
    throw new Refusal("The text message could not be sent. Try again in a few minutes", 502);
  }
}
