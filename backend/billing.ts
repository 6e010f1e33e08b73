/*
 * Tells hosts the prices and their own payments, both from `billing.json`. Each call reads and
 * checks the file anew through `readBilling`, so a change shows without a restart.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import * as v from "valibot";
import { type billingCalls, pricingConfig, webinarTransaction } from "../protocol/rest/billing-calls.ts";
import type { RestHandlers } from "../protocol/rest/call.ts";
import type { UserRecord } from "../protocol/user-record.ts";
import { Refusal } from "./refusal.ts";
import type { Settings } from "./settings.ts";

/**
 * The prices where the file is missing or names no `rates`.
 */
const free = { base_connection_fee: 0, cost_per_attendee: 0, cost_per_hour: 0 };

/** Whoever charges hosts writes `billing.json` into the data folder. Without it hosting costs nothing. */
const billing = v.object({
  rates: v.optional(pricingConfig, free),
  /** Payments by the email address of whoever paid. */
  payments: v.optional(v.record(v.string(), v.array(webinarTransaction)), {}),
});

interface BillingParts {
  settings: Settings;
}

export const billingHandlers = ({
  settings: { VIMO_DATA: dataFolder },
}: BillingParts): RestHandlers<typeof billingCalls, UserRecord> => ({
  getPricingConfig: async () => ({ pricing: (await readBilling(dataFolder)).rates }),
  getWebinarTransactions: async (_, { email, isEmailVerify }) => {
    const { payments } = await readBilling(dataFolder);
    // Only the file's addresses are lowercased, so `email` must be in lower case already. Entries
    // that differ just in capitals are joined into one list.
    const own = Object.entries(payments).filter(([address]) => address.toLowerCase() === email);
    // Whoever hasn't proved their email address gets an empty list, as the address may be somebody
    // else's.
    return { transactions: isEmailVerify ? own.flatMap(([, list]) => list) : [] };
  },
});

async function readBilling(dataFolder: string) {
  const file = join(dataFolder, "billing.json");
  try {
    return v.parse(billing, JSON.parse(await readFile(file, "utf8")));
  } catch (error) {
    // A missing file is no error: parsing an empty object fills in the defaults, free rates and no
    // payments.
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return v.parse(billing, {});
    const place = error instanceof v.ValiError ? ` at ${v.getDotPath(error.issues[0]) ?? "the top"}` : "";
    console.error(`${file} can't be read${place}:`, error instanceof Error ? error.message : error);
    // The caller learns only that reading failed; the path and the reason stay in the log.
    throw new Refusal("The payments of this platform can't be read. Tell those who run it", 409);
  }
}
