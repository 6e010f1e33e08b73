import { gzipSync } from "node:zlib";
import { chromium } from "@playwright/test";
import { Backend } from "../backend.ts";
import { findChromium } from "../../app/programs.ts";
import { chromiumFlags } from "../chromium.ts";

/** What a newcomer waits for: the sign-in page from an empty cache. */
export async function measure() {
  const backend = new Backend();
  const asked = performance.now();
  await backend.start();
  const ready = performance.now() - asked;
  const browser = await chromium.launch({ executablePath: findChromium(), args: chromiumFlags });
  try {
    const page = await browser.newPage({ baseURL: backend.url });
    let bytes = 0;
    page.on("response", (response) => {
      if (/\.(js|css)$/.test(response.url())) void response.body().then((body) => (bytes += gzipSync(body).length));
    });
    await page.goto("/login", { waitUntil: "networkidle" });
    const paint = await page.evaluate(() => performance.getEntriesByName("first-contentful-paint")[0]?.startTime ?? 0);
    return [
      {
        name: "First load of the sign-in page, scripts and styles, compressed",
        value: `${(bytes / 1024).toFixed(0)} KB`,
      },
      { name: "Start of the back end", value: `${ready.toFixed(0)} ms` },
      { name: "Address entered to first paint", value: `${paint.toFixed(0)} ms` },
    ];
  } finally {
    await browser.close();
    await backend.remove();
  }
}
