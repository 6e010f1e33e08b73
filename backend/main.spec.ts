/*
 * Starts the back end as a process of its own, with a data folder that is removed afterwards, and
 * makes it throw from a timer and forget a rejected promise when a signal comes. It must log both
 * and still answer requests.
 */
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { expect, it, onTestFinished } from "vitest";

/** Runs beside the back end, as its own code does. */
const faults = `process.on("SIGUSR2", () => {
  setTimeout(() => { throw new Error("a timer"); });
  Promise.reject(new Error("a forgotten promise"));
});`;

it("goes on after faults that nobody caught, and logs them", async () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  const backend = spawn(
    process.execPath,
    ["--import", `data:text/javascript,${encodeURIComponent(faults)}`, join(import.meta.dirname, "main.ts")],
    { env: { ...process.env, VIMO_PORT: "0", VIMO_DATA: folder }, stdio: ["ignore", "pipe", "pipe"] },
  );
  onTestFinished(() => {
    backend.kill("SIGKILL");
    rmSync(folder, { recursive: true, force: true });
  });
  // This line is printed after the handler for uncaught faults is set, so the signal can't come
  // too early.
  const url = await new Promise<string>((ready) => {
    createInterface(backend.stdout).on("line", (line) => {
      const [, address] = /^Vimo is ready at (.+)$/.exec(line) ?? [];
      if (address) ready(address);
    });
  });
  let log = "";
  backend.stderr.on("data", (text) => (log += String(text)));
  backend.kill("SIGUSR2");
  await expect.poll(() => log).toContain("a timer");
  // Node reports the rejection before the timer fires, so it is in the log by now.
  expect(log).toContain("a forgotten promise");
  await expect(fetch(url)).resolves.toBeInstanceOf(Response);
});
