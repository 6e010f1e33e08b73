/*
 * Measures how quickly the search reacts for a host with 5000 payments. They are written into the
 * back end's data folder before the billing page is opened, and then texts are put into the search
 * box one by one, each timed until the table changes.
 */
import { emailOf, inWorld } from "../visitors.ts";

const count = 5000;

/** How long a host with many payments waits for each key in the search. */
export const measure = () =>
  inWorld(async ({ backend, host }) => {
    // 7919 and 5000 have no common factor, so each talk number occurs once and in mixed order: 0,
    // 2919, 838 and so on. Sorting by name has real work to do.
    const payments = Array.from({ length: count }, (_, index) => ({
      id: index + 1,
      eventName: `Talk ${String((index * 7919) % count)}`,
      event_id: index,
      created_at: new Date(1_700_000_000_000 + index * 3_600_000).toISOString(),
      total_amount: index / 4,
      payment_status: "paid",
      stripe_payment_intent_id: `pi_${String(index).padStart(24, "0")}`,
    }));
    backend.write("billing.json", { payments: { [emailOf("Hanna Berg")]: payments } });
    await host.getByRole("button", { name: "Billing" }).click();
    await host.getByRole("button", { name: "Event / Webinar" }).click(); // sorted by name, the dearest order
    const times = await host.getByRole("searchbox", { name: "Search payments" }).evaluate(async (box) => {
      const taken: number[] = [];
      for (const text of ["1", "12", "123", "12", "1", "2", "23", "234", "2"]) {
        // Watches before the input event is sent, or a table redrawn at once would be missed.
        const drawn = new Promise((done) => {
          const list = document.querySelector("tbody") as Element;
          new MutationObserver(done).observe(list, { childList: true, subtree: true, characterData: true });
        });
        const pressed = performance.now();
        (box as HTMLInputElement).value = text;
        box.dispatchEvent(new Event("input", { bubbles: true }));
        await drawn;
        taken.push(performance.now() - pressed);
      }
      return taken;
    });
    times.sort((one, other) => one - other);
    // Of nine sorted times, the fifth is the median, so one slow key doesn't change the figure.
    return [
      {
        name: `${count.toLocaleString("en")} payments, sorted: shown after a key`,
        value: `${(times[4] ?? NaN).toFixed(0)} ms`,
      },
    ];
  });
