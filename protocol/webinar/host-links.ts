/** The address to which a link leads that a host has typed; empty for what would run a script. */
export function linkTo(typed: string) {
  const address = typed.trim();
  if (/^(https?:\/\/|mailto:|tel:)/i.test(address)) return address;
  return /^([a-z]+:|\/)/i.test(address) || !address.includes(".") ? "" : `https://${address}`;
}

/** The same for a link on a page, which may also lead to another page of the site. */
export const linkOnPage = (typed: string) => (typed.trim().startsWith("/") ? typed.trim() : linkTo(typed));
