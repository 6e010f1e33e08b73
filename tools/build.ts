import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { endWithUs } from "../app/run-program.ts";
import { cutIcons } from "./icons.ts";
import { isInUse, quitFirst } from "./in-use.ts";
import { buildScoreOverlay } from "./score-overlay.ts";

const stamp = "dist/web/built-from";
/** The file itself, as Windows can't start what lies in .bin. */
const ng = "node_modules/@angular/cli/bin/ng.js";

/**
 * Builds the page unless the last build had the same sources. While scenarios run, their pages keep the one they have.
 * `replaces` says whether a Vimo that runs from here may get another page.
 */
export async function buildPage({ replaces = true } = {}) {
  if (process.env["VIMO_TURNS"]) return;
  const sources = fingerprint();
  if (readIfThere(stamp) === sources) return;
  if (!replaces && isInUse()) {
    console.error(quitFirst);
    process.exit(1);
  }
  console.log("Building the page…");
  await Promise.all([cutIcons(), buildScoreOverlay()]);
  const options = ["build", "--progress=false"];
  const builder = spawn(process.execPath, [ng, ...options], { stdio: ["ignore", "ignore", "pipe"] });
  endWithUs(builder, "SIGTERM");
  const [complaints, [code]] = await Promise.all([text(builder.stderr), once(builder, "exit")]);
  if (code !== 0) throw new Error(`The page could not be built\n${complaints}`);
  writeFileSync(stamp, sources);
}

/** Builds again at each save, until this process ends. */
export async function rebuildOnSave() {
  await Promise.all([cutIcons(), buildScoreOverlay()]);
  const builder = spawn(process.execPath, [ng, "build", "--watch", "--configuration=development"], {
    stdio: "inherit",
  });
  endWithUs(builder, "SIGTERM");
}

function fingerprint() {
  const hash = createHash("sha256");
  for (const folder of ["web", "protocol", "assets", "tools"])
    for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
      const path = join(entry.parentPath, entry.name);
      if (!entry.isFile() || path.includes("look/icons.") || path.endsWith(".spec.ts")) continue;
      const { size, mtimeMs } = statSync(path);
      hash.update(`${path} ${String(size)} ${String(mtimeMs)}\n`);
    }
  for (const file of [".browserslistrc", "angular.json", "package-lock.json"]) hash.update(readFileSync(file));
  return hash.digest("hex");
}

function readIfThere(file: string) {
  try {
    return readFileSync(file, "utf8");
  } catch {
    return "";
  }
}
