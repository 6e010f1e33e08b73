/*
 * Tests what hosts see of `billing.json`, which the tests write into the data folder while the
 * backend runs. First the file is missing, then it is good, then broken in two ways.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { testBackend } from "./testing.ts";

const { call, dataFolder, signUp } = testBackend();
const write = (text: string) => {
  writeFileSync(join(dataFolder(), "billing.json"), text);
};

it("shows hosts their own payments and today's prices, without a new start", async () => {
  const token = await signUp("ana@example.com");
  const payments = () => call("/billing/webinar-transactions", undefined, token);
  expect(await payments()).toMatchObject({ status: 200, transactions: [] });
  expect(await call("/billing/pricing-config", undefined, token)).toMatchObject({ pricing: { cost_per_hour: 0 } });

  // Amounts may be strings or numbers and have to come back as written, "10.00" included.
  const rates = { base_connection_fee: "10.00", cost_per_attendee: 0.015, cost_per_hour: 20 };
  const paid = (id: number) => [{ id, event_id: 7, total_amount: 12.5, card: "4242" }];
  write(JSON.stringify({ rates, payments: { "Ana@example.com": paid(1), "bo@example.com": paid(2) } }));
  expect(await call("/billing/pricing-config", undefined, token)).toMatchObject({ pricing: rates });
  expect((await payments())["transactions"]).toEqual([{ id: 1, event_id: 7, total_amount: 12.5 }]);
  expect(await call("/billing/webinar-transactions")).toMatchObject({ status: 401 });
});

// The last column is what the log has to contain: a word of the parser's message, or the field at
// fault.
it.each([
  ["no JSON", "{", "JSON"],
  ["an amount that is none", '{"payments":{"ana@example.com":[{"id":1,"total_amount":"12,50"}]}}', "total_amount"],
])("says that payments can't be read, and to its own people why: %s", async (_, text, reason) => {
  const told = vi.spyOn(console, "error").mockImplementation(() => {});
  const token = await signUp("ana@example.com");
  write(text);
  const answer = await call("/billing/webinar-transactions", undefined, token);
  expect(answer.error).toBe("The payments of this platform can't be read. Tell those who run it");
  expect(told.mock.calls.join()).toContain(reason);
  told.mockRestore();
});
