/*
 * Checks how typed text becomes chips, and how a list of chips is turned into stored text and
 * back.
 */
import { describe, expect, it } from "vitest";
import { type EmailChip, listText, storedChips, typedChips } from "./email-chips.ts";

const ann: EmailChip = { value: "ann@x.io", bool: true };
const bob: EmailChip = { value: "bob@x.io", bool: true };

describe("typed addresses", () => {
  // A row holds the title, the typed text and the chips expected from it.
  it.each([
    ["one", "ann@x.io", [ann]],
    ["one with its name", `"Ann Lee" <ann@x.io>`, [ann]],
    ["several with names", "Ann <ann@x.io>, Bob <bob@x.io>", [ann, bob]],
    ["one twice in an entry", "ann@x.io;ann@x.io", [ann]],
    ["a malformed one", "ann@x", [{ value: "ann@x", bool: false }]],
    ["nothing but quotes", ` "' `, []],
    ["nothing but separators", ";,", []],
    ["empty brackets", "<>", []],
  ])("%s", (_, text, chips) => {
    // The list is empty, so a repeated address can only be dropped within the entry itself.
    expect(typedChips(text, [])).toEqual(chips);
  });

  it("are not added again", () => {
    expect(typedChips("ann@x.io", [ann])).toEqual([]);
    // Addresses are compared exactly, so another case counts as a new one.
    expect(typedChips("Ann@x.io", [ann])).toHaveLength(1);
  });
});

it("stores a list as one text, each address once", () => {
  expect(listText([ann, bob, ann])).toBe("ann@x.io,bob@x.io,");
  // The closing comma leaves an empty last piece when the text is split, which must not become a
  // chip.
  expect(storedChips("ann@x.io,bob@x.io,")).toEqual([ann, bob]);
  expect(storedChips(null)).toEqual([]);
});
