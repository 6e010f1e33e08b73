// Everything that must hold before a change lands: checks, then all tests. npm test -- chat polls runs only the specs
// with one of these words in their path.
import "./test-environment.ts";
import { globSync } from "node:fs";
import { join } from "node:path";
import { isNativeHere } from "../backend/media/start-media.ts";
import { speechLibrary } from "../backend/speech/english.ts";
import { isFirefoxHere, isWebKitHere } from "../e2e/other-browsers.ts";
import { buildPage } from "./build.ts";
import { runChild } from "./child.ts";
import { cutIcons } from "./icons.ts";

// Throws if a <mat-icon> names an icon that the font's package doesn't list, which ends the run
// before the first step.
await cutIcons();

const words = process.argv.slice(2);
const wanted = words.join(" ");
/**
 * One matching word is enough, and it may stand anywhere in the path, folders included. Without
 * words every spec is wanted.
 */
const isWanted = (path: string) => !words.length || words.some((word) => path.includes(word));
const specsIn = (folders: string) => globSync(`${folders}/**/*.spec.ts`).filter(isWanted);
const nodeSpecs = specsIn("{app,backend,protocol}");
/**
 * These stay in nodeSpecs too, so where the native engine is present they run twice, the second
 * time with VIMO_MEDIA set to "native".
 */
const roomSpecs = nodeSpecs.filter((path) => path.startsWith(join("backend", "room")));
const pageSpecs = specsIn("web");
const vitest = (specs: string[]) => ["vitest", "run", ...specs];

const onNativeEngine = "Rooms on the native media engine";
/**
 * The steps run in the order written here. Spreading false or 0 adds nothing, so a step without
 * matching specs drops out, and words leave out the checks and scenarios.
 */
const steps: Record<string, string[]> = {
  ...(!wanted && { Checks: ["node", "tools/check.ts"] }),
  ...(nodeSpecs.length && { "Back end and app": vitest(nodeSpecs) }),
  ...(roomSpecs.length && isNativeHere && { [onNativeEngine]: vitest(roomSpecs) }),
  ...(pageSpecs.length && {
    Page: ["ng", "test", "--watch=false", ...(wanted ? pageSpecs.flatMap((path) => ["--include", path]) : [])],
  }),
  ...(!wanted && { Scenarios: ["node", "tools/e2e.ts"] }),
};
// Happens only with words, as a full run has at least its checks and scenarios.
if (!Object.keys(steps).length) {
  console.error(`No spec has "${words.join('" or "')}" in its path`);
  process.exit(1);
}
const hasSpeech = speechLibrary() !== null;
// Only CI fails over this. Elsewhere the run goes on and names the gap at its end.
if (!wanted && !hasSpeech && process.env["CI"]) {
  console.error("Captions can't be tested: their packages, which are optional, were not installed");
  process.exit(1);
}
const missingBrowsers = [...(isFirefoxHere ? [] : ["Firefox"]), ...(isWebKitHere ? [] : ["WebKit"])].join(" and ");
if (!wanted && missingBrowsers && process.env["CI"]) {
  console.error(`${missingBrowsers} can't be tested: packages of the system are missing`);
  process.exit(1);
}
// For the scenarios, while the first steps leave processors idle.
const building = wanted ? undefined : buildPage();
// Marks a rejection as handled, so that a build failing during an earlier step doesn't end the
// process there. Awaiting the promise below still throws the error.
building?.catch(() => {});
for (const [name, [program = "", ...args]] of Object.entries(steps)) {
  if (name === "Page") await building; // its specs need all of them
  console.log(`\n── ${name}`);
  const started = Date.now();
  const env = { ...process.env, ...(name === onNativeEngine && { VIMO_MEDIA: "native" }) };
  const code = await runChild(program, args, env);
  // The first step that fails ends the run with its code, so later steps and the notes on what was
  // not tested don't appear.
  if (code) process.exit(code);
  console.log(`   ${String(Math.round((Date.now() - started) / 1000))} s`);
}
if (!hasSpeech) console.log("\nNot tested: captions, whose packages are not on this machine");
if (!wanted && missingBrowsers) console.log(`\nNot tested: ${missingBrowsers}, not all of which is on this machine`);
if (!isNativeHere) console.log("\nNot tested: the native media engine, which is not on this machine");
