// Like serve, and at each save the page is built again, or the back end started again.
import "./expect-settings.ts";
import { spawn } from "node:child_process";
import { rebuildOnSave } from "./build.ts";
import { bringMediaProgram } from "./media-program.ts";

await Promise.all([bringMediaProgram(), rebuildOnSave()]);
const backend = spawn(process.execPath, ["--watch", "--watch-preserve-output", "backend/main.ts"], {
  stdio: "inherit",
});
for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, () => backend.kill(signal));
backend.once("exit", (code) => process.exit(code ?? 0));
