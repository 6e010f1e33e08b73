import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";

const folder = "dist/open";

/** Tells later starts that Vimo runs from this folder (`run.mjs` asks), until it ends or calls what this returns. */
export function useFolder() {
  const name = `vimo-${String(process.pid)}`;
  const file = join(folder, name);
  const server = createServer((asking) => asking.on("error", () => {}).destroy()).unref();
  server.on("error", () => {}); // on a disk without sockets nobody can tell
  mkdirSync(folder, { recursive: true });
  rmSync(file, { force: true }); // of an earlier process with this number
  if (process.platform === "win32") writeFileSync(file, "");
  server.listen(process.platform === "win32" ? `\\\\.\\pipe\\${name}` : file);
  const end = () => {
    server.close();
    rmSync(file, { force: true });
  };
  process.once("exit", end);
  return end;
}

/** Whether others ran from here when this command began. */
export const isInUse = () => process.env["FOLDER_IN_USE"] === "1";

export const quitFirst = "Vimo runs from this folder, and its pages need what is in it. Quit Vimo to update it";
