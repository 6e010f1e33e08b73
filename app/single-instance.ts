// One running program for each user: a second start wakes the first and ends.
import { rmSync, statSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { join } from "node:path";

/** Exit code by which the program asks whoever started it to start it again. */
export const startAgainCode = 75;

/** Resolves with the lock, or null if another instance runs, whose `onSecondStart` is called. */
export async function acquireInstance(folder: string, onSecondStart: () => void): Promise<Server | null> {
  const path = addressIn(folder);
  for (let attempt = 0; ; attempt++) {
    try {
      return await listen(path, onSecondStart);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || attempt === 5) throw error;
      const found = madeAt(path);
      if (await wake(path)) return null;
      // Left behind by a program that was killed, unless another start has put its own there meanwhile.
      if (madeAt(path) === found) rmSync(path, { force: true });
    }
  }
}

const addressIn = (folder: string) =>
  process.platform === "win32" ? `\\\\.\\pipe\\${folder.replaceAll("\\", "-")}` : join(folder, "instance");

const madeAt = (path: string) => statSync(path, { bigint: true, throwIfNoEntry: false })?.ctimeNs;

function listen(path: string, onSecondStart: () => void) {
  return new Promise<Server>((done, fail) => {
    const server = createServer((socket) => {
      socket.on("error", () => {});
      socket.end("awake");
      onSecondStart();
    });
    server.on("error", fail).listen(path, () => done(server));
  });
}

/** Resolves with whether another instance runs, which comes forward then. */
function wake(path: string) {
  return new Promise<boolean>((answer) => {
    const socket = connect(path);
    socket.setTimeout(5000, () => {
      answer(true); // it hangs, but it has the windows
      socket.destroy();
    });
    socket.on("data", () => answer(true));
    socket.on("error", () => {});
    socket.on("close", () => answer(false));
  });
}
