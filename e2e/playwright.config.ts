import { defineConfig } from "@playwright/test";

export default defineConfig({
  testDir: ".",
  outputDir: "../test-results",
  timeout: 60_000,
  expect: { timeout: 10_000 },
  workers: 4,
  retries: 1, // tells a busy machine from a broken product
  fullyParallel: true,
  reporter: "list",
  forbidOnly: !!process.env["CI"],
});
