import { spawn, spawnSync } from "node:child_process";
import { closeSync, openSync, readFileSync } from "node:fs";
import { stripVTControlCharacters } from "node:util";

const folder = "node_modules/mediasoup";
const log = `${folder}/download.log`;
/** Milliseconds to wait for the download. People from outside may need it, as the other engine's ports may be shut. */
const patience = process.env["VIMO_PUBLIC_URL"] ? 60_000 : 3000;

/**
 * Brings the program of the native media engine, by its package's own script. Call it before a build, and wait for it
 * afterwards. On a slow line it goes on alone, and the next start finds what came.
 */
export async function bringMediaProgram() {
  if (process.env["MEDIASOUP_WORKER_BIN"] || process.env["VIMO_MEDIA"] === "small" || runs()) return;
  const output = openSync(log, "w"); // a pipe would end it with us
  const script = spawn(process.execPath, ["npm-scripts.mjs", "postinstall"], {
    cwd: folder,
    env: { ...process.env, PYTHON: "false" }, // keeps it from compiling
    stdio: ["ignore", output, output],
    detached: true,
  });
  script.unref();
  closeSync(output);
  await new Promise<void>((done) => {
    const timer = setTimeout(done, patience);
    script.once("exit", () => {
      clearTimeout(timer);
      done();
    });
  });
  if (!process.env["VIMO_PUBLIC_URL"] || runs()) return;
  const lines = stripVTControlCharacters(readFileSync(log, "utf8")).split("\n");
  const reason = lines.findLast((line) => line.includes(" | "))?.split(" | ")[1] ?? "no answer yet";
  console.warn(`The native media engine's program isn't here: ${reason}`);
}

/** Whether the program works, which one that was cut off while it came doesn't. Without settings it ends with 41. */
const runs = () => spawnSync(`${folder}/worker/out/Release/mediasoup-worker`, { env: {} }).status === 41;
