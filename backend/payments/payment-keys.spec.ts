import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { standIn } from "../../e2e/stand-in.ts";
import { secretOf } from "../data-secret.ts";
import { Seal } from "../sealed.ts";
import { testBackend } from "../testing.ts";
import { PaymentKeys } from "./payment-keys.ts";

const { call, dataFolder, restart, signUp, url } = testBackend();
const key = "rk_test_51HxSecretOfAna4242";
const save = (stripeSecretKey: string, token: string) => call("/user/paymentKey", { stripeSecretKey }, token);

it("keeps a key that nobody reads again, for the checkout of its host alone", async () => {
  const [ana, bo] = [await signUp("ana@example.com"), await signUp("bo@example.com")];
  const status = { isConnected: true, keyKind: "rk_test_", keyLast4: "4242", isRefused: false };
  expect(await save(key, ana)).toEqual({ status: 200, success: true, ...status });
  expect(await call("/user/paymentKey/status", undefined, ana)).toMatchObject(status);
  expect(await call("/user/paymentKey/status", undefined, bo)).toMatchObject({ isConnected: false, keyLast4: "" });
  // Takes in side files that SQLite puts next to the database under the same beginning of the
  // name, such as a write-ahead log.
  for (const file of readdirSync(dataFolder()).filter((name) => name.startsWith("vimo.sqlite")))
    expect(readFileSync(join(dataFolder(), file)).includes("SecretOfAna")).toBe(false);

  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  const keys = new PaymentKeys(database, new Seal(secretOf(dataFolder()), "payment keys"));
  expect(keys.keyOf(1)).toBe(key);
  // Copies the first user's row to user 2, sealed bytes included. The seal is opened with the id
  // of the row's user, so bytes closed for user 1 give null for user 2.
  database.exec("INSERT INTO paymentKeys SELECT 2, sealed, kind, last4, isRefused FROM paymentKeys");
  expect(keys.keyOf(2)).toBeNull();
  database.close();

  await fetch(`${url()}/user/paymentKey`, { method: "DELETE", headers: { authorization: ana } });
  expect(await call("/user/paymentKey/status", undefined, ana)).toMatchObject({ isConnected: false });
});

it("takes only keys that the provider knows, and with which tickets can be sold", async () => {
  const ana = await signUp("ana@example.com");
  expect(await save("sk_live_51Hx4242", ana)).toMatchObject({ error: expect.stringContaining("test keys") as string });
  // The test provider would take this key, since it contains "_test_", so the refusal doesn't come
  // from tryKey.
  expect(await save("pk_test_51Hx4242", ana)).toMatchObject({ status: 400 });

  let status = 401;
  const provider = await standIn({ "GET /v1/checkout/sessions": () => Response.json({}, { status }) });
  await restart({ VIMO_PAYMENTS: provider.url });
  // Pairs of the provider's status and the one that the host gets. The success has to come last:
  // once a key is saved, a refused one leaves it connected, and the check of isConnected would
  // fail.
  for (const [answered, told] of [
    [401, 400],
    [403, 400],
    [500, 502],
    [200, 200],
  ] as const) {
    status = answered;
    expect((await save(key, ana)).status).toBe(told);
    expect(await call("/user/paymentKey/status", undefined, ana)).toMatchObject({ isConnected: told === 200 });
  }
  expect(provider.asked[0]?.headers["authorization"]).toBe(`Bearer ${key}`);
});
