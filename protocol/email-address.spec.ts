/*
 * Pins down which words are taken out of pasted text as possible addresses, and which single
 * addresses a form takes or refuses.
 */
import * as v from "valibot";
import { expect, it } from "vitest";
import { addressesIn, emailAddress, isAddress } from "./email-address.ts";

// "mailto" stays in the fourth row because the colon cuts it off into a piece without "<", where
// all words are kept; "Bob" goes, as its piece has "<" and addresses.
it.each([
  ["sean.o'brien@firm.ie", ["sean.o'brien@firm.ie"]],
  [`'sean.o'brien@firm.ie', "ann@x.io".`, ["sean.o'brien@firm.ie", "ann@x.io"]],
  [`"Lee, Ann" <ann@x.io>; Sean O'Brien <sean.o'brien@firm.ie>`, ["ann@x.io", "sean.o'brien@firm.ie"]],
  ["ann@x.io Bob <bob@x.io>\r\n\r\nmailto:eve@x.io", ["ann@x.io", "bob@x.io", "mailto", "eve@x.io"]],
  ["ann@x.io，bob@x.io；nobody", ["ann@x.io", "bob@x.io", "nobody"]],
  [` "' <>;,`, []],
])("finds the addresses in %j", (text, addresses) => {
  expect(addressesIn(text)).toEqual(addresses);
});

it.each(["o'brien@firm.ie", "a+b_c@mail.x.io", "info@xn--mller-kva.xn--p1ai"])("takes %s", (address) => {
  expect(v.parse(emailAddress, ` ${address.toUpperCase()} `)).toBe(address);
});

it.each(["ann@x", "ann", "ann lee@x.io", "a..b@x.io", "ann@x.io,bob@x.io", "<ann@x.io>", "müller@x.io", "a@b@x.io"])(
  "refuses %s",
  (address) => expect(isAddress(address)).toBe(false),
);
