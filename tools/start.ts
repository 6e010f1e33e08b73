// Opens the app: builds the page when it changed, starts the local back end unless VIMO_BACKEND names a platform.
import { settings } from "./expect-settings.ts";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer } from "node:net";
import { join } from "node:path";
import { localPlatform } from "../app/services/app-configuration.ts";
import { startAgainCode } from "../app/single-instance.ts";
import { lockFolder, portFile } from "../backend/database.ts";
import { system } from "../backend/public-address.ts";
import type { PageSettings } from "../protocol/page-settings.ts";
import { buildPage } from "./build.ts";
import { useFolder } from "./in-use.ts";
import { LocalBackend } from "./local-backend.ts";
import { bringMediaProgram } from "./media-program.ts";

const data = settings.VIMO_DATA;
let backend: LocalBackend | undefined;

const mediaProgram = settings.VIMO_BACKEND ? undefined : bringMediaProgram();
await buildPage({ replaces: false });
const leaveFolder = useFolder();
await mediaProgram;
const address = await expectAnswer(settings.VIMO_BACKEND ?? (await startBackend()));
console.log("Opening Vimo…");
/** The app, and later the command that starts it again. */
let program = spawn(
  process.execPath,
  [
    "--disable-warning=ExperimentalWarning",
    "app/main.ts",
    ...(settings.VIMO_BACKEND ? [] : [localPlatform]),
    ...process.argv.slice(2),
  ],
  {
    stdio: "inherit",
    env: {
      ...process.env,
      VIMO_BACKEND: address,
      // An update would replace this folder, which `npm run serve` needs for its guests.
      ...(!backend && (await addressOfRunning(data)) && { VIMO_RELEASES: "" }),
    },
  },
);
// The terminal's Ctrl+C also reaches the app, which closes its windows before this process ends.
const interrupted = new Promise<false>((end) => {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const)
    process.on(signal, () => {
      program.kill(signal);
      end(false);
    });
});
const [code] = (await once(program, "exit")) as [number | null];
if (code !== startAgainCode && (await Promise.race([interrupted, backend?.hasGuests()]))) {
  console.log("People are still in your event. It goes on here until you press Ctrl+C");
  await interrupted;
}
await backend?.stop();
process.exitCode = code === startAgainCode ? await startAgain() : (code ?? 1);

/** Starts the program anew by its full path, as an update has put a new folder in the old one's place. */
async function startAgain() {
  leaveFolder();
  const again = ["tools/run.mjs", "start", ...process.argv.slice(2)];
  program = spawn(process.execPath, again, { stdio: "inherit", cwd: join(import.meta.dirname, "..") });
  return ((await once(program, "exit")) as [number | null])[0] ?? 1;
}

async function startBackend() {
  const running = await addressOfRunning(data);
  if (running) {
    console.log(`Vimo runs here already, at ${running}`);
    const publicUrl = await publicUrlOf(running);
    const wanted = settings.VIMO_PUBLIC_URL;
    if (!wanted || [publicUrl, running].includes(wanted)) return publicUrl ?? running;
    console.error(`Vimo runs here already, without VIMO_PUBLIC_URL=${wanted}. End it first: others can't reach it`);
    process.exit(1);
  }
  const port = settings.VIMO_PORT;
  if (!(await isFree(port))) {
    // It may be the Vimo of somebody else on this computer, which would keep the data as theirs and end with their app.
    if (process.env["VIMO_PORT"] || settings.VIMO_PUBLIC_URL) {
      console.error(`Another program has port ${String(port)}. End it first, or set another VIMO_PORT`);
      process.exit(1);
    }
    process.env["VIMO_PORT"] = "0";
  }
  console.log("Starting the local back end…");
  backend = await LocalBackend.start();
  return backend.url;
}

/**
 * The address of the back end that has its data open there, such as that of `npm run serve`, which notes its port
 * beside them. Asking for the lock makes a folder, so it is only done if there is a port: the data may still have to be
 * brought back from an update.
 */
async function addressOfRunning(folder: string) {
  const port = await readFile(join(folder, portFile), "utf8").catch(() => "");
  if (!port) return undefined;
  try {
    lockFolder(folder).close();
    return undefined;
  } catch {
    return `http://127.0.0.1:${port}`;
  }
}

function isFree(port: number) {
  return new Promise<boolean>((answer) => {
    const server = createServer().once("error", () => answer(false));
    server.listen(port, "127.0.0.1", () => server.close(() => answer(true)));
  });
}

/** Ends the start if nobody answers, as the app would only say at each press that Vimo can't be reached. */
async function expectAnswer(address: string) {
  if (await isVimo(address)) return address;
  const inside = settings.VIMO_BACKEND ? undefined : await addressOfRunning(data);
  const own = system.addresses().join(", ") || "none but 127.0.0.1";
  const hint = /^http:[^:]+$/.test(address) ? ` Is a port missing, as in ${address.replace(/\/$/, "")}:4280?` : "";
  console.error(`From this machine nobody answers at ${address}. Its own addresses: ${own}.${hint}`);
  return inside ?? address; // not every router leads back inside
}

async function isVimo(address: string) {
  try {
    const answer = await fetch(`${address.replace(/\/$/, "")}/user/pageSettings`, {
      signal: AbortSignal.timeout(5000),
    });
    return answer.ok && "keepsMails" in ((await answer.json()) as object);
  } catch {
    return false;
  }
}

/** The public address, with which links in the host's invitations begin. */
async function publicUrlOf(address: string) {
  const answer = await fetch(`${address}/user/pageSettings`);
  return ((await answer.json()) as Partial<PageSettings>).publicUrl;
}
