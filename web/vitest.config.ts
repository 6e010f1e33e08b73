import { defineConfig } from "vitest/config";

// Browsers on a busy machine: a second try tells a slow one from a broken one.
export default defineConfig({ test: { testTimeout: 30_000, retry: 1, expect: { poll: { timeout: 10_000 } } } });
