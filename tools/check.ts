// Types, lint, format and import rules, side by side. Prints only what went wrong.
import { execFile } from "node:child_process";
import { existsSync, writeFileSync } from "node:fs";

/** Lets a tool keep its result for files that have not changed since. */
const cached = (name: string) => [
  "--cache",
  "--cache-location",
  `.angular/${name}-cache`,
  "--cache-strategy",
  "content",
];

const steps: Record<string, string[]> = {
  types: ["tsc", "-p", "."],
  "page bridge": ["tsc", "-p", "app/webshell/chromium/page"],
  templates: ["ngc", "-p", "web", "--noEmit"],
  lint: ["eslint", ".", ...cached("eslint"), "--max-warnings", "0"],
  format: ["prettier", "--check", ".", ...cached("prettier"), "--log-level", "warn"],
  imports: ["depcruise", "protocol", "web", "app", "backend", "e2e", "tools", "--config", ".dependency-cruiser.mjs"],
};

if (!existsSync("web/core/look/icons.woff2")) writeFileSync("web/core/look/icons.woff2", "");

const results = await Promise.all(
  Object.entries(steps).map(
    ([name, [program = "", ...args]]) =>
      new Promise<boolean>((done) => {
        execFile(`node_modules/.bin/${program}`, args, { maxBuffer: 1e8 }, (error, stdout, stderr) => {
          console.log(`${error ? "✗" : "✓"} ${name}`);
          if (error) console.log((stdout + stderr).trim());
          done(!error);
        });
      }),
  ),
);
process.exit(results.every(Boolean) ? 0 : 1);
