/*
 * Feeds whole texts to addressesInFile and compares the addresses found and the line numbers
 * reported.
 */
import { expect, it } from "vitest";
import { addressesInFile } from "./address-file.ts";

it.each([
  ["email\nann@example.com\nbob@example.com\n", ["ann@example.com", "bob@example.com"], []],
  ['Name;E-Mail\r\n"Lopez, Ana";ana@example.com\r\n\r\nnobody;\r\n', ["ana@example.com"], [4]],
  ["Bo Chen <bo@example.com>, cy@example.com; dee", ["bo@example.com", "cy@example.com"], []],
  ["who\nwhat", [], [1, 2]],
  ["", [], []],
])("reads %j", (text, addresses, lines) => {
  const { found, wrong } = addressesInFile(text);
  expect(found).toEqual(addresses);
  expect(wrong.map(({ line }) => line)).toEqual(lines);
});
