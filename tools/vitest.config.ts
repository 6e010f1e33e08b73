import "./test-environment.ts";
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
    testTimeout: 300_000, // a slow or busy machine is no fault
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
    onConsoleLog: (log) => !log.startsWith("[AssertionError:"), // tries of expect.poll, which zone.js takes for forgotten
  },
});
