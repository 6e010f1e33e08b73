import "../tools/test-environment.ts";
import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";

export default defineConfig({
  testDir: ".",
  outputDir: "../test-results",
  // For the slowest machine, as a quick one waits no longer for what comes. No scenario has times of its own.
  timeout: 600_000,
  expect: { timeout: 60_000, toPass: { timeout: 60_000 } },
  use: { actionTimeout: 60_000, screenshot: "only-on-failure" },
  globalSetup: "./turns.ts",
  workers: Math.max(1, Math.floor(availableParallelism() * 0.65)), // at most: 5 on 8 processors, 1 on 3
  retries: 1, // tells what fails now and then from what is broken
  failOnFlakyTests: !!process.env["CI"],
  fullyParallel: true,
  reporter: "list",
  forbidOnly: !!process.env["CI"],
});
