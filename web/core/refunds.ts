/** What a host has to do whose webinar was deleted, however that came. */
export const refundText = (tickets: number) =>
  `Deleted. Tickets that were paid for: ${String(tickets)}. Give the money back in your Stripe account`;
