import type { Page } from "@playwright/test";

/** Resolves with a function that tells for how many milliseconds a page has worked, whatever else the machine does. */
export async function workOf(page: Page, part: "TaskDuration" | "ScriptDuration" = "TaskDuration") {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  return async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return (metrics.find(({ name }) => name === part)?.value ?? 0) * 1000;
  };
}
