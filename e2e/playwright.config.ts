import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";

export default defineConfig({
  testDir: ".",
  outputDir: "../test-results",
  // For the slowest machine, as a quick one waits no longer for what comes. No scenario has times of its own.
  timeout: 600_000,
  expect: { timeout: 60_000, toPass: { timeout: 60_000 } },
  use: { actionTimeout: 60_000 },
  globalSetup: "./turns.ts",
  workers: Math.max(1, Math.floor(availableParallelism() * 0.65)), // at most: 5 on 8 processors, 1 on 3
  retries: 1, // tells a busy machine from a broken product
  fullyParallel: true,
  reporter: "list",
  forbidOnly: !!process.env["CI"],
});
