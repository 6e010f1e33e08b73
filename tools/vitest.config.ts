import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium, toolbarPages } from "../app/programs.ts";

export default defineConfig({
  test: {
    browser: {
      enabled: true,
      headless: true,
      instances: [{ browser: "chromium" }],
      provider: playwright({
        launchOptions: {
          executablePath: findChromium(),
          args: [`--disable-features=${toolbarPages.join(",")}`],
        },
      }),
    },
    restoreMocks: true, // all specs share one page
    // Browsers on a busy machine: a second try tells a slow one from a broken one.
    testTimeout: 30_000,
    retry: 1,
    expect: { poll: { timeout: 10_000 } },
  },
});
