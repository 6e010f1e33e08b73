// For the specs of the Node side; tools/vitest.config.ts is for those of the page.
import "./tools/test-environment.ts";
import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{app,backend,protocol}/**/*.spec.ts"],
    isolate: false,
    testTimeout: 300_000, // a slow or busy machine is no fault
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
    experimental: { viteModuleRunner: false },
  },
});
