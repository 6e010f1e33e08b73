import { readFile } from "node:fs/promises";
import { emailOf, expect, test } from "./people.ts";

const rates = { base_connection_fee: 10, cost_per_attendee: "0.0150", cost_per_hour: 2.5 };

/** Thirty payments in two currencies. Every third is an upgrade, which has no fee. */
const payments = Array.from({ length: 30 }, (_, index) => {
  const isUpgrade = index % 3 === 2;
  const attendees = 100 * (index + 1);
  return {
    id: index + 1,
    eventName: index === 4 ? "=1+1" : `Spring talk ${String(index + 1)}`,
    event_id: 700 + index,
    created_at: new Date(Date.UTC(2026, 2, index + 1, 12)).toISOString(),
    max_attendees: attendees,
    duration_hours: 1.5,
    total_amount: attendees * 0.015 + 1.5 * 2.5 + (isUpgrade ? 0 : 10),
    currency: index % 10 === 9 ? "eur" : "usd",
    payment_status: index === 0 ? "refunded" : "paid",
    purchase_type: isUpgrade ? "upgrade" : "initial",
    stripe_payment_intent_id: `pi_${String(index + 1).padStart(24, "0")}`,
    pricing: rates,
  };
});

test("a host finds a payment, prints its invoice and takes the report", async ({ backend, person }) => {
  const ana = await person("Ana Lopez", { timezoneId: "Pacific/Auckland" }); // where noon in Greenwich is the next day
  await ana.context().addInitScript(() => (window.print = window.close = () => {})); // the test prints itself
  await ana.getByRole("button", { name: "Billing" }).click();
  await expect(ana.getByText("No transactions found")).toBeVisible();
  backend.write("billing.json", { rates, payments: { [emailOf("Ana Lopez")]: payments } });
  await ana.getByRole("radio", { name: "History" }).click();

  const rows = ana.getByRole("row").filter({ has: ana.getByRole("cell") });
  await expect(rows).toHaveCount(8);
  await expect(ana.getByText(/^\$[\d.]+ USD \+ €[\d.]+ EUR$/)).toBeVisible();
  await ana.getByRole("button", { name: "Page 3" }).click();
  await expect(ana.getByText("Showing 17–24 of 30")).toBeVisible();
  await ana.getByRole("button", { name: "Amount" }).click();
  await expect(rows.first()).toContainText("$57.25");

  await ana.getByRole("searchbox", { name: "Search payments" }).fill("TALK 20");
  await expect(rows).toHaveCount(1);
  await rows.getByRole("button").click();
  const opened = ana.waitForEvent("popup");
  await ana.getByRole("button", { name: "Print invoice" }).click();
  const invoice = await opened;
  await expect(invoice.getByRole("heading", { name: "Spring talk 20" })).toBeVisible();
  const lines = await invoice.locator("td:last-child").allTextContents();
  const sum = lines.reduce((total, line) => total + Number(line.replace("€", "")), 0);
  expect(sum).toBe(43.75);
  expect((await invoice.pdf()).toString("latin1").match(/\/Type \/Page\b/g)).toHaveLength(1); // on one sheet
  await ana.getByRole("dialog").getByRole("button", { name: "Close" }).first().click();

  const download = ana.waitForEvent("download");
  await ana.getByRole("button", { name: "Download Audit" }).click();
  const report = (await readFile(await (await download).path(), "utf8")).split("\n");
  expect(report).toHaveLength(38);
  expect(report[10]).toContain(
    `"VMH-000005","pi_000000000000000000000005","'=1+1","Mar 06, 2026",500,1.5,"$21.25","USD"`,
  );

  await ana.getByRole("button", { name: "Events", exact: true }).click();
  await ana.getByRole("button", { name: "Billing" }).click(); // with today's prices
  await ana.getByRole("radio", { name: "Pricing" }).click();
  await expect(ana.getByText("$14.00").first()).toBeVisible();
  await ana.getByRole("slider", { name: "Webinar duration" }).press("ArrowRight");
  await expect(ana.getByText("$15.25").first()).toBeVisible();
});
