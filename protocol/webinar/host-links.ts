/** Where a link may lead that a host has typed. Nothing for what would run a script. */
export function linkTo(typed: string) {
  const address = typed.trim();
  if (/^(https?:\/\/|mailto:|tel:)/i.test(address)) return address;
  return /^([a-z]+:|\/)/i.test(address) || !address.includes(".") ? "" : `https://${address}`;
}

/** On a page it may lead to another one of the same site. */
export const linkOnPage = (typed: string) => (typed.trim().startsWith("/") ? typed.trim() : linkTo(typed));
