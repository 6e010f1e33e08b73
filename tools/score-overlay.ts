// Builds the page that draws a match's score over a studio's picture, which the build of the page takes along.
import { copyFile, mkdir, readFile, writeFile } from "node:fs/promises";
import { build } from "esbuild";
import { fontFace } from "./figtree.ts";

const source = "web/score-overlay";
const target = "dist/stumpline";

export async function buildScoreOverlay() {
  await mkdir(target, { recursive: true });
  const style = await readFile(`${source}/overlay.css`, "utf8");
  await Promise.all([
    build({
      entryPoints: [`${source}/overlay.ts`],
      outfile: `${target}/overlay.js`,
      bundle: true,
      format: "esm",
      minify: true,
      logLevel: "warning",
    }),
    writeFile(`${target}/overlay.css`, fontFace() + style),
    ...["index.html", "logo.svg"].map((file) => copyFile(`${source}/${file}`, `${target}/${file}`)),
  ]);
}
