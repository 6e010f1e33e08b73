/*
 * Starts the back end through `tools/serve.ts`, kills the process beneath it, and checks that a
 * new one answers at the same URL until the parent itself is stopped.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { spawnBackend } from "../tools/local-backend.ts";
import { expect, test } from "./people.ts";

test("a back end that dies is back by itself, at the same address", async () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  const { child, url } = await spawnBackend(
    { VIMO_PORT: "0", VIMO_DATA: folder, VIMO_MEDIA: "small" },
    "tools/serve.ts",
  );
  // `pgrep` fails when the parent has no child, so after the kill this is asked again only once
  // the address answers.
  const backend = () => execFileSync("pgrep", ["-P", String(child.pid)], { encoding: "utf8" }).trim();
  const reached = () =>
    fetch(url).then(
      ({ ok }) => ok,
      () => false,
    );
  const first = backend();
  process.kill(Number(first), "SIGKILL");
  await expect.poll(reached).toBe(true);
  expect(backend()).not.toBe(first);
  // Listening begins before the kill, so the exit can't be missed.
  const ended = once(child, "exit");
  child.kill();
  await ended;
  expect(await reached()).toBe(false);
  rmSync(folder, { recursive: true });
});
