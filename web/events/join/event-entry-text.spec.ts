/*
 * Pins down how typed text splits into host, event number, password and access code, for links as
 * well as bare numbers.
 */
import { describe, expect, it } from "vitest";
import { isLink, readEntry } from "./event-entry-text.ts";

describe("readEntry", () => {
  it.each([
    [
      "https://vimo.example/home/12345678?pwd=a%26b&ac=XY",
      { host: "vimo.example", eventId: "12345678", eventPass: "a&b", accessCode: "XY" },
    ],
    ["  vimo.example/home/12345678/  ", { host: "vimo.example", eventId: "12345678" }],
    ["localhost:4280/home/12345678", { host: "localhost:4280", eventId: "12345678" }],
    [
      "https://vimo.example/home/1?accessCode=full&ac=short",
      { host: "vimo.example", eventId: "1", accessCode: "full" },
    ],
    ["12345678?pwd=secret", { eventId: "12345678", eventPass: "secret" }],
    ["12345678?accessCode=full&ac=short", { eventId: "12345678", accessCode: "short" }],
    ["12345678", { eventId: "12345678" }],
    ["http://", { eventId: "http:" }],
    ["https://vimo.example/", { host: "vimo.example" }],
    ["   ", { eventId: "" }],
  ])("%s", (text, entry) => {
    expect(readEntry(text)).toEqual(entry);
  });
});

it("a text without a sign of a link is an event number", () => {
  expect(["", "12345678", "my-own-number", "12345678?pwd=x"].some(isLink)).toBe(false);
});
