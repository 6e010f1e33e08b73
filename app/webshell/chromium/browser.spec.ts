/*
 * Has `Browser` start a shell script that only writes an error and ends, and expects the same
 * reason from a DevTools call and from `ended`.
 */
import { mkdtempDisposableSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { Browser } from "./browser.ts";

afterEach(() => vi.unstubAllEnvs());

it("tells why Chromium didn't start", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-browser-"));
  const program = join(folder.path, "chromium");
  const reason = "error while loading shared libraries: libnss3.so";
  // `lastLines` cuts off the bracketed part, so the reason holds only the words after it.
  writeFileSync(program, `#!/bin/sh\necho "[12:12:0101/120000.1:ERROR:main.cc(9)] ${reason}" >&2\n`, { mode: 0o755 });
  vi.stubEnv("CHROME_BIN", program);

  const browser = new Browser({ profile: folder.path, headless: true, extraFlags: [] }, 1, "about:blank");
  await expect(browser.devtools.send("Browser.getVersion")).rejects.toThrow(`Chromium has ended. ${reason}`);
  expect(await browser.ended).toBe(`Chromium has ended. ${reason}`);
});
