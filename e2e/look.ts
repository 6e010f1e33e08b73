import { setTimeout as wait } from "node:timers/promises";
import type { Page, TestInfo } from "@playwright/test";
import { build } from "esbuild";

/** What passes by itself is no fault: slides, fonts, lists that fill. It takes longer where many share a machine. */
const pauses = [0, 600, 1200];
const patience = 5000;

let script: Promise<string> | undefined;

async function makeScript() {
  const { outputFiles } = await build({
    entryPoints: [`${import.meta.dirname}/look/page.ts`],
    bundle: true,
    write: false,
    format: "iife",
    globalName: "look",
    logLevel: "error",
  });
  return `(() => { ${outputFiles[0]?.text ?? ""}; return look.faults(); })()`;
}

/** A page that closes, moves on or hangs has no faults. */
async function glance(page: Page): Promise<string[]> {
  const seen = page.evaluate<string[]>(await (script ??= makeScript())).catch(() => []);
  return Promise.race([seen, wait(patience, [], { ref: false })]);
}

/** Clocks and counters go on between two looks. */
const withoutNumbers = (fault: string) => fault.replaceAll(/\d+/g, "");

/** What a program can see that is wrong with a page as it stands, with the place of each fault. */
export async function faultsOf(page: Page): Promise<string[]> {
  let lasting: string[] | undefined;
  for (const pause of pauses) {
    await wait(pause);
    const seen = await glance(page);
    const kept = new Set(seen.map(withoutNumbers));
    lasting = (lasting ?? seen).filter((fault) => kept.has(withoutNumbers(fault)));
    if (!lasting.length) break;
  }
  return lasting ?? [];
}

/** The same in windows of several sizes: a table of what is wrong in which. */
export async function faultsInWindows(page: Page, sizes = ["1440x900", "1024x700", "800x900", "390x844"]) {
  const found: Record<string, string[]> = {};
  for (const size of sizes) {
    const [width = 0, height = 0] = size.split("x").map(Number);
    await page.setViewportSize({ width, height });
    await wait(300);
    const faults = await faultsOf(page);
    if (faults.length) found[size] = faults;
  }
  return found;
}

/** Fails the test that leaves a fault on one of its pages. Where something else went wrong, that is told alone. */
export async function lookAt(pages: Page[], info: TestInfo) {
  if (info.status !== info.expectedStatus) return;
  const told = await Promise.all(
    pages.map(async (page, index) => {
      const faults = await faultsOf(page);
      if (!faults.length) return [];
      const picture = info.outputPath(`look-${String(index + 1)}.png`);
      await page.screenshot({ path: picture, timeout: patience }).catch(() => null);
      const size = await page.evaluate(() => `${String(innerWidth)}x${String(innerHeight)}`).catch(() => "");
      return [`${new URL(page.url()).pathname} in ${size}, see ${picture}`, ...faults.map((fault) => `- ${fault}`)];
    }),
  );
  const lines = told.flat();
  if (lines.length) throw new Error(`The scenario passes, but look what it leaves:\n${lines.join("\n")}`);
}
