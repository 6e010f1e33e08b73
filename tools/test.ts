// Everything that must hold before a change lands: checks, then all tests.
import { spawnSync } from "node:child_process";
import { cutIcons } from "./icons.ts";

await cutIcons();
const chromium = ["chromium", "chromium-browser", "google-chrome"]
  .map((program) => spawnSync("which", [program], { encoding: "utf8" }).stdout.trim())
  .find(Boolean);
process.env["CHROME_BIN"] ??= chromium;

const steps: Record<string, string[]> = {
  Checks: ["node", "tools/check.ts"],
  "Back end and app": [
    "vitest",
    "run",
    "app/",
    "backend/",
    "protocol/",
    "--no-isolate",
    "--experimental.viteModuleRunner=false",
  ],
  Page: ["ng", "test", "--watch=false"],
  Scenarios: ["node", "tools/e2e.ts"],
};
for (const [name, [program = "", ...args]] of Object.entries(steps)) {
  console.log(`\n── ${name}`);
  const started = Date.now();
  const { status } = spawnSync(program, args, { stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
  console.log(`   ${String(Math.round((Date.now() - started) / 1000))} s`);
}
