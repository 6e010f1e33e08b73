import { afterEach, expect, it } from "vitest";
import { ownPolicies, policyFor } from "./page-policy.ts";

const path = "/framed";
afterEach(() => void Reflect.deleteProperty(ownPolicies, path));

it("lets other sites frame a page that says so, and no other", () => {
  ownPolicies[path] = { "frame-ancestors": "*" };
  const policyOf = (page: string) => policyFor(page, { gifService: null, publicUrl: null }).split("; ");
  expect(policyOf(path)).toContain("frame-ancestors *");
  for (const other of ["/", "/room/100", "/framed/100"]) expect(policyOf(other)).toContain("frame-ancestors 'none'");
  expect(policyOf(path)).toContain("object-src 'none'");
});
