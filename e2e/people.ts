import { type Browser, type BrowserContextOptions, chromium, type Page, test as base } from "@playwright/test";
import { Backend } from "./backend.ts";
import { chromiumFlags, chromiumPath } from "./chromium.ts";

export { expect } from "@playwright/test";

interface Scenario {
  backend: Backend;
  /** Someone new at a browser of their own, signed out. */
  visitor: (options?: BrowserContextOptions) => Promise<Page>;
  /** The same with an account, on the dashboard: `const ana = await person("Ana Lopez")`. */
  person: (fullName: string, options?: BrowserContextOptions) => Promise<Page>;
}

export const password = "correct horse battery";
export const emailOf = (fullName: string) => `${fullName.toLowerCase().replaceAll(" ", ".")}@example.com`;

/** Each test gets a back end of its own on a free port, and people as browser contexts with a camera and a microphone. */
export const test = base.extend<Scenario, { chromium: Browser }>({
  chromium: [
    async ({ browserName: _ }, use) => {
      const browser = await chromium.launch({ executablePath: chromiumPath(), args: chromiumFlags });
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

  visitor: async ({ backend, chromium }, use) => {
    const opened: Page[] = [];
    await use(async (options) => {
      const context = await chromium.newContext({
        baseURL: backend.url,
        viewport: { width: 1440, height: 900 },
        permissions: ["camera", "microphone", "clipboard-read", "clipboard-write", "notifications"],
        ...options,
      });
      const page = await context.newPage();
      opened.push(page);
      return page;
    });
    await Promise.all(opened.map((page) => page.context().close()));
  },

  person: async ({ backend, visitor }, use) => {
    await use(async (fullName, options) => {
      const page = await visitor(options);
      const answer = await fetch(`${backend.url}/user/signup`, {
        method: "POST",
        body: JSON.stringify({ fullName, email: emailOf(fullName), password }),
      });
      const { token } = (await answer.json()) as { token: string };
      await page.goto("/assets/vimo.svg"); // any address of the page's origin will do to store the session
      await page.evaluate((jwt) => localStorage.setItem("jwt", jwt), token);
      await page.goto("/dashboard");
      return page;
    });
  },
});
