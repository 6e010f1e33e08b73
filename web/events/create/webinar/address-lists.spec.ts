/*
 * Checks how typed or imported addresses are split, and into which group each one is sorted.
 */
import { expect, it } from "vitest";
import { addressesIn } from "../../../../protocol/email-address.ts";
import { rowsOf } from "../../../core/text-file.ts";
import { addressesOfRows, sortAddresses } from "./address-lists.ts";

it("takes addresses however they are parted, and says what is wrong with the others", () => {
  const typed = addressesIn(" ann@x.io;bob@x.io,  cy@x.io Maya@X.io no-address ann@x.io kwame@x.io ");
  // Maya's address matches the host's despite its capitals. Bob is there from the start, and Ann
  // comes twice in the text, so her second entry counts as a repeat.
  expect(sortAddresses(typed, ["bob@x.io"], { most: 100, own: "maya@x.io", elsewhere: ["kwame@x.io"] })).toEqual({
    list: ["bob@x.io", "ann@x.io", "cy@x.io"],
    invalid: ["no-address"],
    twice: ["bob@x.io", "ann@x.io"],
    elsewhere: ["kwame@x.io"],
    hasOwn: true,
    left: [],
  });
});

it("fills a list up to its limit, and leaves it as full as it is without a word", () => {
  expect(sortAddresses(["b@x.io", "c@x.io"], ["a@x.io"], { most: 2 })).toMatchObject({
    list: ["a@x.io", "b@x.io"],
    left: ["c@x.io"],
  });
  // One place was free and one address came, so the list is now full but nobody is left over.
  expect(sortAddresses(["b@x.io"], ["a@x.io"], { most: 2 }).left).toEqual([]);
});

it.each([
  ["a column with its head", "Email\r\nann@x.io\r\n\r\nbob@x.io"],
  ["one line", "ann@x.io;bob@x.io"],
  ["quotes and tabs", '"ann@x.io"\t"bob@x.io"'],
  ["lines that are parted in their own ways", "ann@x.io,\nbob@x.io;"],
])("reads a file with %s", (_, text) => {
  // All four texts give the same two addresses; the title "Email" is dropped.
  expect(addressesOfRows(rowsOf(text))).toEqual(["ann@x.io", "bob@x.io"]);
});
