/** What a host has to do after a webinar with paid tickets was deleted, in whatever way. */
export const refundText = (tickets: number) =>
  `Deleted. Tickets that were paid for: ${String(tickets)}. Refund them in your Stripe account`;
