import { Service } from "@angular/core";
import { billingCalls } from "../../../protocol/rest/billing-calls.ts";
import { Remote } from "../../core/rest/remote.ts";

/** What hosting costs, and what the signed-in host has paid for it. */
@Service()
export class SubscriptionRemote extends Remote {
  getRestUrl = () => `${this.appState.RestUrl}/billing`;

  getPricingConfig = () => this.call(billingCalls.getPricingConfig, {});
  getWebinarTransactions = () => this.call(billingCalls.getWebinarTransactions, {});

  handleException = (error: unknown) => {
    console.error("Billing:", error);
  };
}
