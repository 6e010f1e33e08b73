import type { Page } from "@playwright/test";

/**
 * Adds up scripts and styles, or what else is asked for, as it comes over the wire. Returns a function that tells the
 * bytes so far. What the browser has kept counts nothing.
 */
export function weigh(page: Page, what = /\.(js|css)$/) {
  const sizes: Promise<number>[] = [];
  page.on("requestfinished", (request) => {
    if (what.test(request.url())) sizes.push(request.sizes().then(({ responseBodySize }) => responseBodySize));
  });
  return async () => (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}
