// One running program for each user: a second start wakes the first and ends.
import { rmSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { join } from "node:path";

/** Resolves with the lock, or null when another instance runs; that one hears `onSecondStart`. */
export async function acquireInstance(folder: string, onSecondStart: () => void): Promise<Server | null> {
  const path = process.platform === "win32" ? `\\\\.\\pipe\\${folder.replaceAll("\\", "-")}` : join(folder, "instance");
  for (let attempt = 0; ; attempt++) {
    try {
      return await listen(path, onSecondStart);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || attempt === 2) throw error;
      if (await wake(path)) return null;
      rmSync(path, { force: true }); // left behind by a program that was killed
    }
  }
}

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

function wake(path: string) {
  return new Promise<boolean>((answer) => {
    const socket = connect(path);
    socket.setTimeout(5000, () => socket.destroy());
    socket.on("data", () => answer(true));
    socket.on("error", () => {});
    socket.on("close", () => answer(false));
  });
}
