import { spawnSync } from "node:child_process";
import { existsSync, mkdtempDisposableSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { acquireInstance } from "./single-instance.ts";

it("wakes the first instance, and takes over from one that was killed", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-one-"));
  const killed = `require("net").createServer().listen("${folder.path}/instance", () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", killed]);
  expect(existsSync(join(folder.path, "instance"))).toBe(true);

  const woken = vi.fn();
  const first = await acquireInstance(folder.path, woken);
  expect(first).not.toBeNull();
  expect(await acquireInstance(folder.path, () => {})).toBeNull();
  expect(woken).toHaveBeenCalledOnce();
  first?.close();
});
