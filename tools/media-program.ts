import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { setTimeout } from "node:timers/promises";

const folder = "node_modules/mediasoup";
const patience = 3000;

/**
 * Brings the program of the native media engine, by its package's own script. Call it before a build, and wait for it
 * afterwards: a slow line is not waited for, the next start finds what came.
 */
export async function bringMediaProgram() {
  if (process.env["MEDIASOUP_WORKER_BIN"] || process.env["VIMO_MEDIA"] === "small" || runs()) return;
  const script = spawn(process.execPath, ["npm-scripts.mjs", "postinstall"], {
    cwd: folder,
    env: { ...process.env, PYTHON: "false" }, // keeps it from compiling
    stdio: "ignore",
    detached: true,
  });
  script.unref();
  await Promise.race([once(script, "exit"), setTimeout(patience)]);
}

/** One that was cut off while it came is there and doesn't run. Without settings it ends with 41. */
const runs = () => spawnSync(`${folder}/worker/out/Release/mediasoup-worker`, { env: {} }).status === 41;
