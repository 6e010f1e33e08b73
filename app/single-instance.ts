// One running program for each user: a second start wakes the first and ends.
import { rmSync, statSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { join } from "node:path";

/** Exit code by which the program asks whoever started it to start it again. */
export const startAgainCode = 75;

/** Resolves with the lock, or with the platform of another instance that runs, whose `onSecondStart` is called. */
export async function acquireInstance(
  folder: string,
  platform: string,
  onSecondStart: () => void,
): Promise<Server | string> {
  const path = addressIn(folder);
  for (let attempt = 0; ; attempt++) {
    try {
      return await listen(path, platform, onSecondStart);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || attempt === 5) throw error;
      const found = madeAt(path);
      const running = await wake(path);
      if (running !== null) return running;
      // Left behind by a program that was killed, unless another start has put its own there meanwhile.
      if (madeAt(path) === found) rmSync(path, { force: true });
    }
  }
}

const addressIn = (folder: string) =>
  process.platform === "win32" ? `\\\\.\\pipe\\${folder.replaceAll("\\", "-")}` : join(folder, "instance");

const madeAt = (path: string) => statSync(path, { bigint: true, throwIfNoEntry: false })?.ctimeNs;

function listen(path: string, platform: string, onSecondStart: () => void) {
  return new Promise<Server>((done, fail) => {
    const server = createServer((socket) => {
      socket.on("error", () => {});
      socket.end(platform);
      onSecondStart();
    });
    server.on("error", fail).listen(path, () => done(server));
  });
}

/** Resolves with the platform of another instance, which comes forward then, or null if none runs. */
function wake(path: string) {
  return new Promise<string | null>((answer) => {
    const socket = connect(path);
    socket.setTimeout(5000, () => {
      answer(""); // it hangs, but it has the windows
      socket.destroy();
    });
    socket.on("data", (platform) => answer(String(platform)));
    socket.on("error", () => {});
    socket.on("close", () => answer(null));
  });
}
