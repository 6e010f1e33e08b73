// Prints the figures of e2e/bench/ as a table; npm run bench -- room takes only those whose file name has that word.
import "./test-environment.ts";
import { fork } from "node:child_process";
import { once } from "node:events";
import { readdirSync, rmSync } from "node:fs";
import { buildPage } from "./build.ts";

interface Figure {
  name: string;
  value: string;
}

/** Milliseconds after which a benchmark is ended, as it waits for something that never comes. */
const patience = 10 * 60_000;

const wanted = process.argv[2] ?? "";
const figures: Figure[] = [];
const failed: string[] = [];

if (!wanted) rmSync("dist/web", { recursive: true, force: true });
const started = performance.now();
await buildPage();
if (!wanted)
  figures.push({ name: "Build of the page", value: `${((performance.now() - started) / 1000).toFixed(1)} s` });

for (const file of readdirSync("e2e/bench").sort()) {
  if (!file.includes(wanted)) continue;
  console.log(`Measuring ${file.replace(".ts", "")}…`);
  const measuring = fork(`${import.meta.dirname}/measure.ts`, [file], { timeout: patience }); // nobody pays for what another left
  let found: Figure[] = [];
  measuring.on("message", (message: Figure[]) => (found = message));
  await once(measuring, "exit");
  figures.push(...found);
  if (!found.length) failed.push(`${file} has ended without figures.`);
  for (const { name, value } of found)
    if (/NaN|Infinity/.test(value)) failed.push(`${name}: what it measures never came.`);
}

const width = Math.max(...figures.map(({ name }) => name.length));
console.log();
for (const { name, value } of figures) console.log(`${name.padEnd(width)}  ${value}`);
for (const failure of failed) console.error(failure);
process.exit(failed.length ? 1 : 0);
