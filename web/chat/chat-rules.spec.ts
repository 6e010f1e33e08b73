/*
 * Checks, in tables of inputs and expected results, how the chat words times and sizes, which
 * attachments it refuses, where it finds links and how it shortens messages for notices. The
 * functions under test take plain values and return plain values, so no room or component is set
 * up. Several rows sit right at a limit, so a changed comparison or rounding shows up here.
 */
import { describe, expect, it } from "vitest";
import { fileTypeOf, refusalOf, sizeLabel } from "./chat-attachment-rules.ts";
import { chatNotificationPreview } from "./chat-message.ts";
import { findLinks } from "./message-links.ts";
import { timeAgo } from "../core/dates/time-ago.ts";

const second = 1000;
const day = 86_400 * second;

// The moment comes first and the present second, so a negative elapsed time is a moment still to
// come. Units are cut off, not rounded: 119 seconds are 1 minute.
it.each([
  [28 * second, "Just now"],
  [-60 * second, "Just now"],
  [29 * second, "29 seconds ago"],
  [119 * second, "1 minute ago"],
  [7 * day, "1 week ago"],
  [29 * day, "4 weeks ago"],
  [364 * day, "12 months ago"],
  [365 * day, "1 year ago"],
])("%d ms ago is %j", (elapsed, text) => {
  expect(timeAgo(0, elapsed)).toBe(text);
});

it.each([
  [1024, "1024 Bytes"],
  [1536, "1.50 KB"],
  [999 * 1024, "999.00 KB"],
  [2 * 1024 * 1024, "2.00 MB"],
])("%d bytes are %j", (bytes, label) => {
  expect(sizeLabel(bytes)).toBe(label);
});

// Null means accepted. The restriction decides about run.exe, while 0 bytes and 26 MB are refused
// even without it.
it.each([
  ["report.PDF", 100, true, null],
  ["run.exe", 100, true, "chatFileType"],
  ["run.exe", 100, false, null],
  ["empty.txt", 0, false, "chatSize"],
  ["film.mp4", 26 * 1024 * 1024, false, "chat"],
])("%s of %d bytes, restricted: %s, is refused as %j", (name, size, isRestricted, refusal) => {
  expect(refusalOf({ name, size }, isRestricted)).toBe(refusal);
});

it.each([
  ["Plan.PDF", "pdf"],
  ["Makefile", "file"],
  ["notes.text", "txt"],
])("%s is a file of type %j", (name, type) => {
  expect(fileTypeOf(name)).toBe(type);
});

describe("findLinks", () => {
  it.each([
    ["see https://x.io/a?b=1.", ["see ", "https://x.io/a?b=1", "."], "https://x.io/a?b=1"],
    ["(www.x.io)", ["(", "www.x.io", ")"], "https://www.x.io"],
    ["https://x.io/a_(b)", ["https://x.io/a_(b)"], "https://x.io/a_(b)"],
    ["(https://x.io/a_(b).", ["(", "https://x.io/a_(b)", "."], "https://x.io/a_(b)"],
    ["to ann@x.io, please", ["to ", "ann@x.io", ", please"], "mailto:ann@x.io"],
    ["'o'brien@x.io'", ["'", "o'brien@x.io", "'"], "mailto:o'brien@x.io"],
  ])("finds the address in %j", (text, pieces, link) => {
    const found = findLinks(text);
    expect(found.map((piece) => piece.text)).toEqual(pieces);
    expect(found.find((piece) => piece.link)?.link).toBe(link);
  });

  it("draws few pieces of a message that is made of links", () => {
    // Drawn one by one, 2000 links and the spaces between them would make about 4000 pieces. The
    // joined text shows that nothing is lost by drawing fewer.
    const text = "www.x.io ".repeat(2000);
    const found = findLinks(text);
    expect(found.length).toBeLessThan(300);
    expect(found.map((piece) => piece.text).join("")).toBe(text);
  });

  it("makes no link of a script", () => {
    expect(findLinks("javascript:alert(1) <img src=x>").some((piece) => piece.link)).toBe(false);
  });
});

// Hello! has six characters and is cut to five plus dots, while the five of Hello stay whole.
it.each([
  [{ type: "text", text: "Hello!", fileContentType: "nothing" }, "Hello..."],
  [{ type: "text", text: "Hello", fileContentType: "nothing" }, "Hello"],
  [{ type: "image", text: "https://x.io/a.gif", fileContentType: "gif" }, "GIF"],
  [{ type: "pdf", text: "a1b2", fileName: "Plan.pdf", fileContentType: "application/pdf" }, "Plan.pdf"],
])("previews %j as %j", (message, preview) => {
  expect(chatNotificationPreview(message)).toBe(preview);
});
