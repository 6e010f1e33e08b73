// Prints the figures of e2e/bench/ as a table; npm run bench -- room takes only those whose file name has that word.
import "./test-environment.ts";
import { readdirSync, rmSync } from "node:fs";
import { buildPage } from "./build.ts";

interface Figure {
  name: string;
  value: string;
}

const wanted = process.argv[2] ?? "";
const figures: Figure[] = [];

if (!wanted) rmSync("dist/web", { recursive: true, force: true });
const started = performance.now();
await buildPage();
if (!wanted)
  figures.push({ name: "Build of the page", value: `${((performance.now() - started) / 1000).toFixed(1)} s` });

for (const file of readdirSync("e2e/bench").sort()) {
  if (!file.includes(wanted)) continue;
  console.log(`Measuring ${file.replace(".ts", "")}…`);
  const { measure } = (await import(`../e2e/bench/${file}`)) as { measure?: () => Promise<Figure[]> };
  if (measure) figures.push(...(await measure()));
}

const width = Math.max(...figures.map(({ name }) => name.length));
console.log();
for (const { name, value } of figures) console.log(`${name.padEnd(width)}  ${value}`);
process.exit(0);
