import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    restoreMocks: true, // all specs share one page
    // Browsers on a busy machine: a second try tells a slow one from a broken one.
    testTimeout: 30_000,
    retry: 1,
    expect: { poll: { timeout: 10_000 } },
  },
});
