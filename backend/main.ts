import { join } from "node:path";
import { gifServiceOf } from "../protocol/gif-service.ts";
import { FolderTaken } from "./database.ts";
import { startBackend } from "./server.ts";

const project = join(import.meta.dirname, "..");
const port = Number(process.env["VIMO_PORT"] ?? 4280);

try {
  const backend = await startBackend({
    port,
    dataFolder: process.env["VIMO_DATA"] ?? join(project, "data"),
    pageFolder: join(project, "dist", "web", "browser"),
    gifs: gifServiceOf(process.env),
  });
  // A fault that nobody caught costs what it was part of, not every meeting.
  process.on("uncaughtException", (error) => console.error("Unexpected:", error));
  console.log(`Vimo is ready at ${backend.url}`);
  const end = () => void backend.close().finally(() => process.exit(0));
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, end);
  process.once("disconnect", end); // whoever started it is gone
} catch (error) {
  const isPortTaken = error instanceof Error && "code" in error && error.code === "EADDRINUSE";
  if (isPortTaken) console.error(`Port ${String(port)} is in use. Choose another: VIMO_PORT=0 takes a free one`);
  else console.error(error instanceof FolderTaken ? error.message : error);
  process.exit(1);
}
