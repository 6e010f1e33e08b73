/*
 * Sends a prompt and a conversation to a chat service, and gives back the text of its first choice
 * with the tokens used. Asking, reading and parsing are one step, whose failures are logged and
 * become a refusal with status 502. An answer of another shape is refused with the same status.
 */
import * as v from "valibot";
import { Refusal } from "../refusal.ts";

const longestAnswer = 1_000_000;
/** Milliseconds that the service may take. Pages wait a little longer. */
const patience = 110_000;

/**
 * Odd token counts become 0 instead of costing the answer, while a missing text does fail the
 * check.
 */
const count = v.fallback(v.pipe(v.number(), v.integer(), v.minValue(0)), 0);
const reply = v.object({
  choices: v.looseTuple([v.object({ message: v.object({ content: v.string() }) })]),
  usage: v.fallback(v.object({ prompt_tokens: count, completion_tokens: count, total_tokens: count }), {
    prompt_tokens: 0,
    completion_tokens: 0,
    total_tokens: 0,
  }),
});

/** A chat service, by the interface that most of them have. Its key stays here. */
export class LanguageService {
  readonly #address: string;
  readonly #key: string | undefined;
  readonly #model: string | undefined;

  constructor(address: string, key?: string, model?: string) {
    // Slashes at the end are dropped, so "/v1" and "/v1/" lead to the same place.
    this.#address = `${address.replace(/\/+$/, "")}/chat/completions`;
    this.#key = key;
    this.#model = model;
  }

  async answer(prompt: string, conversation: string) {
    // `notAnswered` throws, so only a parsed reply gets to the check.
    const answer = v.safeParse(reply, await this.#ask(prompt, conversation).catch(notAnswered));
    if (!answer.success) throw new Refusal("The language service gave no answer that can be read", 502);
    const { choices, usage } = answer.output;
    return {
      text: choices[0].message.content,
      usage: {
        promptTokens: usage.prompt_tokens,
        completionTokens: usage.completion_tokens,
        totalTokens: usage.total_tokens,
      },
    };
  }

  async #ask(prompt: string, conversation: string): Promise<unknown> {
    // The signal also ends the reading of the body, so `patience` covers the whole answer.
    const response = await fetch(this.#address, {
      method: "POST",
      headers: { "content-type": "application/json", ...(this.#key && { authorization: `Bearer ${this.#key}` }) },
      body: JSON.stringify({
        ...(this.#model && { model: this.#model }),
        messages: [
          { role: "system", content: prompt },
          { role: "user", content: conversation },
        ],
      }),
      signal: AbortSignal.timeout(patience),
    });
    if (!response.ok) {
      // Lets go of the connection, as nobody reads this body.
      await response.body?.cancel();
      throw new Error(`It answered with status ${String(response.status)}`);
    }
    let text = "";
    const reader = new TextDecoder();
    // A letter may be split between two parts; `stream` keeps its first bytes for the next one.
    // The length is checked on the way, so an endless answer can't fill the memory.
    for await (const part of response.body ?? []) {
      text += reader.decode(part as Uint8Array, { stream: true });
      if (text.length > longestAnswer) throw new Error("Its answer was too long");
    }
    return JSON.parse(text);
  }
}

/**
 * The cause goes to the console only, as it may hold details of the service.
 */
function notAnswered(error: unknown): never {
  console.error("The language service:", error);
  throw new Refusal("The language service doesn't answer now", 502);
}
