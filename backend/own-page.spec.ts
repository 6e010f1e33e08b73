/*
 * Puts pairs of Host and Origin to the check that `ownPageOf` builds for one public address. The
 * name in Host has to be ours before Origin matters at all.
 */
import { expect, it } from "vitest";
import { ownPageOf } from "./own-page.ts";

const local = "127.0.0.1:4280";
const meet = "https://meet.example.org";

// A missing origin passes, but the text "null" counts as a foreign one. In the last case origin
// and host agree, so only the unknown name gets it refused.
it.each<[string, { host: string; origin?: string }, boolean]>([
  ["the page that the back end serves", { host: local, origin: `http://${local}` }, true],
  ["the same by another name of this machine", { host: "localhost:4280", origin: "http://localhost:4280" }, true],
  ["the desktop app's page", { host: local, origin: "http://vimo.localhost" }, true],
  ["a program", { host: local }, true],
  ["a page behind a proxy", { host: "meet.example.org", origin: meet }, true],
  ["a page behind a proxy that calls by address", { host: local, origin: meet }, true],
  ["another web site", { host: local, origin: "https://other.example" }, false],
  ["another web site's frame without an origin", { host: local, origin: "null" }, false],
  ["another program's page on this machine", { host: local, origin: "http://127.0.0.1:8080" }, false],
  [
    "another web site whose name leads here",
    { host: "other.example:4280", origin: "http://other.example:4280" },
    false,
  ],
])("tells %s from others", (_, headers, isOwn) => {
  expect(ownPageOf(meet)({ headers })).toBe(isOwn);
});
