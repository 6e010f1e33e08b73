/*
 * Checks the arithmetic and the texts of billing without a server: choosing and adding up
 * payments, page buttons, webinar prices against other platforms, dates by time zone, and
 * invoices. Most cases are rows of a table with the expected result at the end. Invoices are
 * parsed as HTML, so what counts is what a reader would see, not the markup.
 */
import { describe, expect, it } from "vitest";
import type { WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { chooseZone } from "../../core/dates/zone.ts";
import { buildInvoiceHtml } from "./invoice.ts";
import { chargeOf, comparePlatforms } from "./price-comparison.ts";
import { chosenTransactions, type ListChoice, pageNumbersOf, totalSpendOf } from "./transaction-list.ts";
import { formatDate, formatDateTime } from "./transaction-texts.ts";
import { webinarPrice } from "./webinar-price.ts";

/**
 * A paid payment whose amount follows from its id: number 4 costs 40. `more` wins over these
 * defaults.
 */
const pay = (id: number, more: Partial<WebinarTransaction> = {}): WebinarTransaction => ({
  id,
  event_id: id,
  total_amount: id * 10,
  payment_status: "paid",
  ...more,
});

describe("The list of payments", () => {
  const payments = [
    pay(1, { eventName: "Tea", created_at: "2026-03-01T10:00:00Z", stripe_payment_intent_id: "pi_ABC" }),
    pay(2, { eventName: "yoga", created_at: "2026-03-03T10:00:00Z", payment_status: "failed" }),
    pay(3, { created_at: "2026-03-02T10:00:00Z", total_amount: null }),
    pay(4, { eventName: "Coffee", created_at: "2026-03-04T10:00:00Z", currency: "eur" }),
  ];
  const latest: ListChoice = { filterStatus: "all", searchQuery: "", sortField: "created_at", sortDirection: "desc" };

  // The ids are expected in order. " Pi_aB " finds "pi_ABC", as neither case nor outer spaces
  // matter. "e" is in Tea and Coffee but not in yoga, and descending names put Tea first. "10"
  // finds nothing, although payment 1 costs 10.
  it.each([
    ["the latest first", {}, [4, 2, 3, 1]],
    ["one status", { filterStatus: "failed" }, [2]],
    ["capitals in an id", { searchQuery: " Pi_aB " }, [1]],
    ["names backwards", { sortField: "eventName", searchQuery: "e" }, [1, 4]],
    ["nothing", { searchQuery: "10" }, []],
  ] as [string, Partial<ListChoice>, number[]][])("finds %s", (_, choice, ids) => {
    expect(chosenTransactions(payments, { ...latest, ...choice }).map(({ id }) => id)).toEqual(ids);
  });

  it("adds up what was paid, by currency", () => {
    // Payment 2 failed and payment 3 has no amount, which leaves 10 and 40. A payment without a
    // currency counts as dollars.
    expect(totalSpendOf(payments)).toBe("$10.00 USD + €40.00 EUR");
    expect(totalSpendOf([])).toBe("$0.00");
  });

  // -1 stands for a gap. Seven pages are all listed; of ten, the first, the last and the
  // neighbours of the current one remain. On page 8 no gap follows 9, since 10 comes next.
  it.each([
    [7, 4, "1 2 3 4 5 6 7"],
    [10, 1, "1 2 -1 10"],
    [10, 4, "1 -1 3 4 5 -1 10"],
    [10, 8, "1 -1 7 8 9 10"],
    [10, 10, "1 -1 9 10"],
  ])("offers of %i pages, on page %i: %s", (pages, current, buttons) => {
    expect(pageNumbersOf(pages, current).join(" ")).toBe(buttons);
  });
});

describe("The price of a webinar", () => {
  const compare = (fee: number, perHead: number, perHour: number, attendees = 100, hours = 1) => {
    const pricing = { base_connection_fee: fee, cost_per_attendee: perHead, cost_per_hour: perHour };
    const total = chargeOf(webinarPrice(pricing, attendees, hours).total);
    const platforms = comparePlatforms(total, attendees, hours);
    // Collects the positions of the best offers; `flatMap` drops the empty arrays of the others.
    // Position 0 is our own price.
    return { total, best: platforms.flatMap(({ isBest }, index) => (isBest ? index : [])), platforms };
  };

  // A dollar is 10,000 units: 10 + 100 × 0.5 + 20 = 80 dollars make 800,000. The third case comes
  // to 0.10 + 0.25 = 0.35 dollars and is raised to 0.50. In the last, 59.90 + 0.10 = 60 ties with
  // the cheapest, and the tie goes to us.
  it.each([
    ["free", compare(0, 0, 0), 0, [0]],
    ["dearer than one other", compare(10, 0.5, 20), 800_000, [2]],
    ["too little to charge", compare(0, 0.01, 0.5, 10, 0.5), 5000, [0]],
    ["as much as the cheapest", compare(59.9, 0.001, 0), 600_000, [0]],
  ])("is %s", (_, { total, best }, expected, bestOnes) => {
    expect(total).toBe(expected);
    expect(best).toEqual(bestOnes);
  });

  it("draws bars by price, and praises nobody while our price isn't known", () => {
    // Heights are relative to the dearest platform, which gets 100. A free webinar has no bar.
    expect(compare(0, 0, 0).platforms.map(({ height }) => height)).toEqual([0, 100, 30, 85, 45]);
    expect(comparePlatforms(null, 100, 1).some(({ isBest }) => isBest)).toBe(false);
  });
});

it.each([
  ["Asia/Tokyo", "Mar 05, 2026", "Mar 5, 2026, 12:30 AM"],
  ["America/Los_Angeles", "Mar 04, 2026", "Mar 4, 2026, 7:30 AM"],
])("A payment has its day in %s", (zone, day, moment) => {
  chooseZone(zone);
  // Half past midnight on the next day in Tokyo, but still the morning of the 4th in Los Angeles.
  const paid = "2026-03-04T15:30:00Z";
  expect([formatDate(paid), formatDateTime(paid), formatDate(null)]).toEqual([day, moment, "—"]);
});

describe("An invoice", () => {
  // The price per head is a string on purpose of the case: 100 × "0.0150" must still give 1.50.
  const pricing = { base_connection_fee: 10, cost_per_attendee: "0.0150", cost_per_hour: 2.5 };
  const linesOf = (payment: WebinarTransaction) => {
    const html = buildInvoiceHtml(payment, { pricing, contact: null, origin: "" });
    const page = new DOMParser().parseFromString(html, "text/html");
    // The last cell of each body row is its amount. Headings are `th` and don't match.
    return [...page.querySelectorAll("td:last-child")].map((cell) => cell.textContent);
  };
  const bought = { max_attendees: 100, duration_hours: 1 };

  // 1.50 + 2.50 + 10 = 14 matches what was paid, so the lines show. An upgrade drops the fee and
  // comes to 4. A sum of 14 against 20 paid gives dashes, as do euros without prices of their own.
  // With its own fee of 3, the last one adds up to 7.
  it.each([
    ["adds up", pay(1, { ...bought, total_amount: 14 }), ["$1.50", "$2.50", "$10.00"]],
    [
      "has no fee for an upgrade",
      pay(1, { ...bought, total_amount: 4, purchase_type: "upgrade" }),
      ["$1.50", "$2.50", "$0.00"],
    ],
    ["shows no lines that don't", pay(1, { ...bought, total_amount: 20 }), ["—", "—", "—"]],
    ["takes no dollars for euros", pay(1, { ...bought, total_amount: 14, currency: "EUR" }), ["—", "—", "—"]],
    [
      "goes by the prices of its day",
      pay(1, { ...bought, total_amount: 7, currency: "EUR", pricing: { ...pricing, base_connection_fee: 3 } }),
      ["€1.50", "€2.50", "€3.00"],
    ],
  ])("%s", (_, payment, lines) => {
    expect(linesOf(payment)).toEqual(lines);
  });

  it("prints names as they were typed", () => {
    const html = buildInvoiceHtml(pay(1, { eventName: "<img src=x> & co" }), { pricing, contact: null, origin: "" });
    // The typed tag must arrive as text, so the parsed page holds no such element.
    expect(new DOMParser().parseFromString(html, "text/html").querySelector("img")).toBeNull();
  });
});
