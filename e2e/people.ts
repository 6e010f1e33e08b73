import type { Browser, BrowserContext, BrowserContextOptions, Page } from "@playwright/test";
import { Backend } from "./backend.ts";
import { lookAt } from "./look.ts";
import { test as base } from "./turns.ts";
import { newVisitor, openBrowser, signUp } from "./visitors.ts";

export { expect } from "@playwright/test";
export { emailOf, password } from "./visitors.ts";

interface Scenario {
  backend: Backend;
  /** Opens a browser for someone new, signed out. */
  visitor: (options?: BrowserContextOptions, browser?: Browser) => Promise<Page>;
  /** Opens a browser for someone with an account, on the dashboard: `const ana = await person("Ana Lopez")`. */
  person: (fullName: string, options?: BrowserContextOptions) => Promise<Page>;
}

/**
 * Each test gets a back end of its own on a free port, and people as browser contexts with a camera and a microphone.
 * What a test leaves on their screens must be in order.
 */
export const test = base.extend<Scenario, { chromium: Browser }>({
  chromium: [
    async ({ browserName: _ }, use) => {
      const browser = await openBrowser();
      await use(browser);
      await browser.close();
    },
    { scope: "worker" },
  ],

  backend: async ({ browserName: _ }, use) => {
    const backend = new Backend();
    await backend.start();
    await use(backend);
    await backend.remove();
  },

  visitor: async ({ backend, chromium }, use, info) => {
    const contexts: BrowserContext[] = [];
    await use(async (options, browser = chromium) => {
      const page = await newVisitor(browser, backend, options);
      contexts.push(page.context());
      return page;
    });
    await lookAt(contexts, info).finally(() => Promise.all(contexts.map((context) => context.close())));
  },

  person: async ({ backend, visitor }, use) => {
    await use(async (fullName, options) => {
      const page = await visitor(options);
      await signUp(page, backend, fullName);
      return page;
    });
  },
});
