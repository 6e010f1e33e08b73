import type { Hono } from "hono";
import { Refusal } from "../refusal.ts";

/** A ticket that somebody wants to buy. */
export interface Order {
  /** An order's name. The same order again leads to the same checkout. */
  reference: string;
  title: string;
  /** In the smallest unit of the currency. */
  amount: number;
  currency: string;
  email: string;
  /** Where the buyer lands after paying, and after giving up. */
  paidUrl: string;
  cancelledUrl: string;
}

export interface Checkout {
  id: string;
  url: string;
}

/** What the provider says. "refused" is for a key that the host has ended, "untold" for another account's key. */
export interface CheckoutState {
  state: "open" | "paid" | "expired" | "refused" | "untold";
  reference: string;
  transactionId: string | null;
}

/** Where hosts have an account that gets the money for their tickets. `key` is the seller's. */
export interface PaymentProvider {
  /** Refuses a key that the provider doesn't know, or that can't be used to sell. */
  tryKey(key: string): Promise<void>;
  open(key: string, order: Order): Promise<Checkout>;
  stateOf(key: string, checkoutId: string): Promise<CheckoutState>;
  /** Ends a checkout, and tells how it ended: somebody may just have paid. */
  expire(key: string, checkoutId: string): Promise<CheckoutState>;
  /** Serves the checkout, if that is a page of the platform's own. */
  serve?(app: Hono): void;
}

/** Seconds that a checkout stays open: a little more than half an hour, the least that the provider takes. */
export const openFor = 35 * 60;

interface Session {
  id: string;
  url: string | null;
  status: "open" | "complete" | "expired";
  payment_status: "paid" | "unpaid" | "no_payment_required";
  client_reference_id: string | null;
  payment_intent: string | null;
}

/** The provider's own service. */
export class LiveProvider implements PaymentProvider {
  readonly #address: string;

  constructor(address: string) {
    this.#address = address.replace(/\/$/, "");
  }

  async tryKey(key: string) {
    const answer = await this.#ask(key, "?limit=1");
    if (answer?.status === 401) throw new Refusal("Stripe doesn't know this key. Copy it again");
    if (answer?.status === 403) throw new Refusal("This key may not sell tickets. Give it the rights of step 3");
    if (!answer?.ok) throw unreachable();
  }

  async open(key: string, order: Order) {
    const form = new URLSearchParams({
      mode: "payment",
      // Other ways to pay are "complete" before the money has come.
      "payment_method_types[0]": "card",
      client_reference_id: order.reference,
      customer_email: order.email,
      "line_items[0][quantity]": "1",
      "line_items[0][price_data][currency]": order.currency.toLowerCase(),
      "line_items[0][price_data][unit_amount]": String(order.amount),
      "line_items[0][price_data][product_data][name]": order.title,
      expires_at: String(Math.ceil(Date.now() / 1000) + openFor),
      success_url: order.paidUrl,
      cancel_url: order.cancelledUrl,
    });
    const answer = await this.#ask(key, "", form, { "idempotency-key": order.reference });
    if (!answer || answer.status >= 500 || answer.status === 429) throw unreachable();
    if (isRefused(answer))
      throw new Refusal(`${notNow} doesn't take the host's key any more`, 409, { code: keyRefused });
    if (!answer.ok) {
      const problem = await problemOf(answer);
      console.error("Stripe refuses a checkout:", problem);
      const isPrice = /amount|currency/.test(`${problem.code} ${problem.param ?? ""}`);
      throw new Refusal(`${notNow} refuses ${isPrice ? "the host's price" : "this ticket"}`, 409);
    }
    const { id, url } = (await answer.json()) as Session;
    if (!url) throw unreachable();
    return { id, url };
  }

  async stateOf(key: string, checkoutId: string) {
    const answer = await this.#ask(key, `/${encodeURIComponent(checkoutId)}`);
    if (answer?.status === 404) return untold;
    if (isRefused(answer)) return { ...untold, state: "refused" as const };
    if (!answer?.ok) throw unreachable();
    return stateOf((await answer.json()) as Session);
  }

  async expire(key: string, checkoutId: string) {
    const answer = await this.#ask(key, `/${encodeURIComponent(checkoutId)}/expire`, new URLSearchParams());
    // The provider refuses to end what is over already, so it is asked how that ended.
    return answer?.ok ? stateOf((await answer.json()) as Session) : this.stateOf(key, checkoutId);
  }

  #ask(key: string, path: string, form?: URLSearchParams, headers: Record<string, string> = {}) {
    return fetch(`${this.#address}/v1/checkout/sessions${path}`, {
      headers: { authorization: `Bearer ${key}`, ...headers },
      ...(form && { method: "POST", body: form }),
      redirect: "error", // the key is for this address alone
      signal: AbortSignal.timeout(15_000),
    }).catch((error: Error) => {
      console.error("Stripe isn't reached:", (error.cause as Error | undefined)?.message ?? error.message);
      return null;
    });
  }
}

/** The reason for a refusal, for whoever runs the platform. */
async function problemOf(answer: Response) {
  const { error } = (await answer.json().catch(() => ({}))) as { error?: Record<string, string | undefined> };
  return { code: error?.["code"] ?? answer.status, param: error?.["param"], message: error?.["message"] };
}

const isRefused = (answer: Response | null) => answer?.status === 401 || answer?.status === 403;
const notNow = "Tickets can't be bought now: Stripe";
export const keyRefused = "KEY_REFUSED";
const unreachable = () => new Refusal("Stripe can't be reached now. Try again in a few minutes", 502);

export const untold: CheckoutState = { state: "untold", reference: "", transactionId: null };

const stateOf = (session: Session): CheckoutState => ({
  state: session.payment_status === "paid" ? "paid" : session.status === "expired" ? "expired" : "open",
  reference: session.client_reference_id ?? "",
  transactionId: session.payment_intent,
});
