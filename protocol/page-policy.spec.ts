/*
 * Checks policy strings by path: a temporary `ownPolicies` entry tests framing, and a computed
 * hash tests the inline script.
 */
import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { afterEach, expect, it } from "vitest";
import { ownPolicies, policyFor } from "./page-policy.ts";
import { pageSettingsOf } from "./page-settings.ts";

const path = "/framed/:id";
// The table is shared, so the entry must go even when a test fails.
afterEach(() => void Reflect.deleteProperty(ownPolicies, path));

it("lets other sites frame a page that says so, and no other", () => {
  ownPolicies[path] = { "frame-ancestors": "*" };
  const policyOf = (page: string) => policyFor(page, pageSettingsOf({})).split("; ");
  expect(policyOf("/framed/100")).toContain("frame-ancestors *");
  // "/framed/100/settings" is looked up as "/framed/100/:id", which has no entry.
  for (const other of ["/", "/room/100", "/framed", "/framed/100/settings"])
    expect(policyOf(other)).toContain("frame-ancestors 'none'");
  expect(policyOf("/framed/100")).toContain("object-src 'none'");
});

it("lets the page's own first script run", () => {
  // The hash covers the exact text between the tags, so even changed white space needs a new
  // `entryScript`.
  const [, script = ""] = /<script>(.*?)<\/script>/s.exec(readFileSync("web/index.html", "utf8")) ?? [];
  const hash = createHash("sha256").update(script).digest("base64");
  expect(policyFor("/", pageSettingsOf({}))).toContain(`'sha256-${hash}'`);
});
