import { Refusal } from "../refusal.ts";

/** Where hosts have an account that gets the money for their tickets. */
export interface PaymentProvider {
  /** Refuses a key that the provider doesn't know, or with which nothing can be sold. */
  tryKey(key: string): Promise<void>;
}

/** The provider's own service. */
export class LiveProvider implements PaymentProvider {
  readonly #address: string;

  constructor(address: string) {
    this.#address = address.replace(/\/$/, "");
  }

  async tryKey(key: string) {
    const answer = await fetch(`${this.#address}/v1/checkout/sessions?limit=1`, {
      headers: { authorization: `Bearer ${key}` },
      redirect: "error", // the key is for this address alone
      signal: AbortSignal.timeout(15_000),
    }).catch(() => null);
    if (answer?.status === 401) throw new Refusal("Stripe doesn't know this key. Copy it again");
    if (answer?.status === 403) throw new Refusal("This key may not sell tickets. Give it the rights of step 3");
    if (!answer?.ok) throw new Refusal("Stripe can't be reached now. Try again in a few minutes", 502);
  }
}

/** For platforms on which no money moves. */
export const testProvider: PaymentProvider = {
  tryKey: (key) =>
    key.includes("_test_")
      ? Promise.resolve()
      : Promise.reject(new Refusal("No money moves on this platform: it takes test keys alone")),
};
