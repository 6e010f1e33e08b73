import { setTimeout as wait } from "node:timers/promises";
import type { BrowserContext, Page, TestInfo } from "@playwright/test";
import { build } from "esbuild";

/** Milliseconds between looks, as what passes by itself is no fault: slides, fonts, lists that fill. */
const pauses = [0, 600, 1200, 3000];
/** Milliseconds to wait for an answer, as busy pages on a slow machine take their time. */
const patience = 20_000;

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

/** What is wrong now, or null if the page closes, moves on, hangs or has crashed. */
async function glance(page: Page, patience: number): Promise<string[] | null> {
  const seen = page.evaluate<string[]>(await (script ??= makeScript())).catch(() => null);
  return Promise.race([seen, wait(patience, null, { ref: false })]);
}

/** A fault without its numbers, as clocks and counters go on between two looks. */
const withoutNumbers = (fault: string) => fault.replaceAll(/\d+/g, "");

/** What a program can see that is wrong with a page, with the place of each fault. */
export async function faultsOf(page: Page, longest = patience): Promise<string[]> {
  let lasting: string[] | undefined;
  let silences = 0;
  for (const pause of pauses) {
    await wait(pause);
    const seen = await glance(page, longest);
    if (page.isClosed()) return [];
    if (!seen) {
      if (++silences === 2) return ["the page doesn't answer"]; // once it may have moved on
      continue;
    }
    const kept = new Set(seen.map(withoutNumbers));
    lasting = (lasting ?? seen).filter((fault) => kept.has(withoutNumbers(fault)));
    if (!lasting.length) break;
  }
  return lasting ?? [];
}

/** Looks at a page in windows of several sizes. Returns a table of what is wrong in which. */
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

const complaints = new WeakMap<BrowserContext, string[]>();

/** Notes from now on what nobody caught on any page of a context, also on those that close. */
export function listenTo(context: BrowserContext) {
  const heard: string[] = [];
  complaints.set(context, heard);
  const note = (page: Page | null, words: string) =>
    heard.push(`${page ? placeOf(page) : "A page"} complains:\n${words.split("\n").slice(0, 5).join("\n")}`);
  context.on("weberror", (fault) => {
    const words = String(fault.error().stack ?? fault.error());
    if (!words.endsWith(saidByFirefox)) note(fault.page(), words);
  });
  context.on("console", (message) => {
    const isFault = message.type() === "error" && message.text().startsWith("ERROR");
    if (isFault || lostScript.test(message.text())) note(message.page(), message.text());
  });
  return heard;
}

/** Ends the errors that Firefox logs for lost connections and broken-off loads, in place of a stack. */
const saidByFirefox = "\nundefined";

/** Matches errors of scripts that didn't load, which are only a warning as the page tells its user. */
const lostScript = /dynamically imported module: (\S+)/;

/** Whether a script is there and was only asked for while the line was cut, as scenarios do on purpose. */
async function isOfLostLine(complaint: string) {
  const [, script] = lostScript.exec(complaint) ?? [];
  return !!script && (await fetch(script).catch(() => null))?.ok === true;
}

const placeOf = (page: Page) => new URL(page.url()).pathname;

/**
 * Fails a test if something threw on its pages or if one of them is left with a fault. If the test has failed already,
 * only what threw is told, as it may be the cause.
 */
export async function lookAt(contexts: BrowserContext[], info: TestInfo) {
  const hasPassed = info.status === info.expectedStatus;
  const pages = hasPassed ? contexts.flatMap((context) => context.pages()) : [];
  const seen = await Promise.all(
    pages.map(async (page, index) => {
      const faults = await faultsOf(page);
      if (!faults.length) return [];
      const picture = info.outputPath(`look-${String(index + 1)}.png`);
      await page.screenshot({ path: picture, timeout: patience }).catch(() => null);
      const size = page.viewportSize(); // the desktop app's windows have their own
      const place = placeOf(page) + (size ? ` in ${String(size.width)}x${String(size.height)}` : "");
      return [`${place}, see ${picture}`, ...faults.map((fault) => `- ${fault}`)];
    }),
  );
  const heard = new Set(contexts.flatMap((context) => complaints.get(context) ?? []));
  for (const complaint of heard) if (await isOfLostLine(complaint)) heard.delete(complaint);
  const lines = [...heard, ...seen.flat()];
  const title = hasPassed ? "The scenario passes, but look what it leaves" : "Its pages complain";
  if (lines.length) throw new Error(`${title}:\n${lines.join("\n")}`);
}
