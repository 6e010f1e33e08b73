import { mkdirSync, mkdtempDisposableSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { profileFolder } from "./programs.ts";

it("keeps each platform's session to itself, and that of earlier versions for the first one", () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-profiles-"));
  const former = join(folder.path, "browser");
  mkdirSync(former);
  const [local, secure, plain] = ["local", "https://meet.example.org", "http://meet.example.org"].map((platform) =>
    profileFolder(folder.path, platform),
  );
  expect(local).toBe(former);
  expect(new Set([local, secure, plain]).size).toBe(3);
  expect(profileFolder(folder.path, "local")).toBe(former);
  expect(profileFolder(folder.path, "https://meet.example.org")).toBe(secure);
});
