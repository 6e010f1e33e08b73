/*
 * Lets a child process die with its socket file left behind, then has three calls of
 * `acquireInstance` compete for that folder, where one gets the lock and two get the platform's
 * address.
 */
import { spawnSync } from "node:child_process";
import { existsSync, mkdtempDisposableSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { acquireInstance } from "./single-instance.ts";

it("has one instance, also when several start at once after one was killed", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-one-"));
  // SIGKILL leaves the child no time to close its server, which would remove the file.
  const killed = `require("net").createServer().listen("${folder.path}/instance", () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", killed]);
  expect(existsSync(join(folder.path, "instance"))).toBe(true);

  const woken = vi.fn();
  const starts = await Promise.all(
    [1, 2, 3].map(() => acquireInstance(folder.path, "https://meet.example.org", woken)),
  );
  expect(starts.filter((lock) => lock === "https://meet.example.org")).toHaveLength(2);
  await expect.poll(() => woken).toHaveBeenCalledTimes(2);
  for (const lock of starts) if (typeof lock !== "string") lock.close();
});
