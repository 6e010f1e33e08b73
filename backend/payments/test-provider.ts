/*
 * Plays the part of the payment provider with a table of checkouts and a small page with a button
 * to pay. An order becomes a row with a random id, the buyer is sent to the page of that id, and
 * the button's POST changes the row and leads back to one of the order's two addresses. The state
 * moves once at most, from open to paid or expired, and is read through one method that also takes
 * the time into account.
 */
import { randomBytes } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import type { Hono } from "hono";
import { formatCurrency, ofSmallestUnits } from "../../protocol/money.ts";
import { escapeMarkup } from "../../protocol/markup.ts";
import { Refusal } from "../refusal.ts";
import { type CheckoutState, openFor, type Order, type PaymentProvider, untold } from "./payment-provider.ts";

const path = "/test-checkout/";

interface Row {
  id: string;
  order: string;
  state: "open" | "paid" | "expired";
  /**
   * Milliseconds since 1970, while openFor counts seconds: 35 * 60 = 2100 seconds are added as
   * 2,100,000.
   */
  expiresAt: number;
}

/** For platforms on which no money moves: its checkout is a page of the platform's own. */
export class TestProvider implements PaymentProvider {
  readonly #database: DatabaseSync;
  /**
   * A function, because the address is known only once the back end listens, which is after this
   * object is made.
   */
  readonly #addressOfPlatform: () => string;

  constructor(database: DatabaseSync, addressOfPlatform: () => string) {
    this.#database = database;
    this.#addressOfPlatform = addressOfPlatform;
    database.exec(`
      CREATE TABLE IF NOT EXISTS testCheckouts (
        id TEXT PRIMARY KEY, reference TEXT NOT NULL UNIQUE, "order" TEXT NOT NULL, state TEXT NOT NULL,
        expiresAt INTEGER NOT NULL
      ) STRICT;
    `);
  }

  async tryKey(key: string) {
    await Promise.resolve(this.#expectTestKey(key));
  }

  async open(key: string, order: Order) {
    await Promise.resolve(this.#expectTestKey(key));
    // The same reference again inserts nothing, and the select below finds the id of the first
    // row. So a repeated order gets the same checkout, with the contents and the end time of the
    // first.
    this.#database
      .prepare("INSERT INTO testCheckouts VALUES (?, ?, ?, 'open', ?) ON CONFLICT DO NOTHING")
      .run(randomBytes(16).toString("hex"), order.reference, JSON.stringify(order), Date.now() + 1000 * openFor);
    const row = this.#database.prepare("SELECT id FROM testCheckouts WHERE reference = ?").get(order.reference);
    const id = String(row?.["id"]);
    return { id, url: this.#addressOfPlatform() + path + id };
  }

  stateOf(_: string, id: string) {
    return Promise.resolve(this.#stateOf(id));
  }

  expire(_: string, id: string) {
    // Changes nothing if the checkout was paid already, which is why the state is read again for
    // the answer.
    this.#end(id, "expired");
    return Promise.resolve(this.#stateOf(id));
  }

  /** The page on which people press "Pay". */
  serve(app: Hono) {
    app.get(`${path}:id`, (context) => {
      const row = this.#rowOf(context.req.param("id"));
      context.header("Content-Security-Policy", "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'");
      context.header("Cache-Control", "no-store");
      return row ? context.html(pageOf(row)) : context.text("There is no such checkout", 404);
    });
    app.post(`${path}:id/:answer`, (context) => {
      const { id, answer } = context.req.param();
      // Any other answer, such as "cancel", leaves the row as it is: the buyer can come back and
      // pay until the time is up.
      if (answer === "pay") this.#end(id, "paid");
      const row = this.#rowOf(id);
      if (!row) return context.text("There is no such checkout", 404);
      const { paidUrl, cancelledUrl } = JSON.parse(row.order) as Order;
      // The state decides, not the button: "Go back" on a paid checkout leads to paidUrl too.
      // Status 303 makes the browser fetch that page with GET after the POST.
      return context.redirect(row.state === "paid" ? paidUrl : cancelledUrl, 303);
    });
  }

  #expectTestKey(key: string) {
    if (!key.includes("_test_")) throw new Refusal("No money moves on this platform: it takes test keys alone");
  }

  #end(id: string, state: "paid" | "expired") {
    // The conditions stand in the update itself, so the first end wins. A payment after expire
    // finds no open row, and neither does expire after a payment.
    this.#database
      .prepare("UPDATE testCheckouts SET state = ? WHERE id = ? AND state = 'open' AND expiresAt > ?")
      .run(state, id, Date.now());
  }

  #stateOf(id: string): CheckoutState {
    const row = this.#rowOf(id);
    if (!row) return untold;
    const { reference } = JSON.parse(row.order) as Order;
    return { state: row.state, reference, transactionId: row.state === "paid" ? `test_${id}` : null };
  }

  #rowOf(id: string) {
    const row = this.#database.prepare("SELECT * FROM testCheckouts WHERE id = ?").get(id) as unknown as
      Row | undefined;
    // No timer marks a row when its time is up; it still says "open" in the table and is turned
    // into "expired" on reading. The very millisecond of expiresAt counts as over, here as in
    // #end.
    return row?.state === "open" && row.expiresAt <= Date.now() ? { ...row, state: "expired" as const } : row;
  }
}

function pageOf({ id, order, state }: Row) {
  const { title, amount, currency } = JSON.parse(order) as Order;
  const price = escapeMarkup(formatCurrency(ofSmallestUnits(amount, currency), currency));
  // Goes into the markup without escaping, which relies on ids being the hex digits that open
  // makes.
  const action = `${path}${id}`;
  const isOpen = state === "open";
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Test payment</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #f4f2fa; color: #16202a;
    font: 16px/1.5 Figtree, system-ui, sans-serif }
  main { box-sizing: border-box; width: min(420px, 100%); padding: 32px; border-radius: 14px; background: #fff }
  h1 { margin: 0 0 4px; font-size: 22px; overflow-wrap: anywhere } strong { font-size: 32px }
  p { margin: 8px 0 } .note { padding: 12px; border-radius: 10px; background: #fff4d6 }
  form { display: grid; gap: 8px; margin-top: 24px }
  button { height: 48px; border: 0; border-radius: 24px; font: 600 16px Figtree, system-ui, sans-serif; cursor: pointer;
    background: #ece9f5; color: inherit }
  button.pay { background: #5b3fd6; color: #fff }
</style>
<main>
  <h1>${escapeMarkup(title)}</h1>
  <strong>${price}</strong>
  <p class="note">Test payment: no money moves</p>
  ${isOpen ? "" : `<p>This checkout is over.</p>`}
  <form method="post">
    ${isOpen ? `<button class="pay" formaction="${action}/pay">Pay ${price}</button>` : ""}
    <button formaction="${action}/cancel">${isOpen ? "Cancel" : "Go back"}</button>
  </form>
</main>
</html>`;
}
