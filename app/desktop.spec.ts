import { chmodSync, mkdtempDisposableSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, expect, it, vi } from "vitest";
import { showInFolder } from "./desktop.ts";

afterEach(() => vi.unstubAllEnvs());

it("shows the file manager one file, whatever its name", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-desktop-"));
  const program = join(folder.path, "dbus-send");
  writeFileSync(program, `#!/bin/sh\nprintf '%s\\n' "$@" > "$0.values"\n`);
  chmodSync(program, 0o755);
  vi.stubEnv("PATH", folder.path + delimiter + (process.env["PATH"] ?? ""));

  const video = "/videos/Tea, milk & 100% honey - 13 Oct 2026, 01.15 PM (3s).webm";
  await showInFolder(video);
  const [, files = ""] = /^array:string:(.*)$/m.exec(readFileSync(`${program}.values`, "utf8")) ?? [];
  expect(files.split(",").map((address) => fileURLToPath(address))).toEqual([video]);
});
