import { join } from "node:path";
import { startBackend } from "./server.ts";
import { settingsOf, WrongSetting } from "./settings.ts";

const pageFolder = join(import.meta.dirname, "../dist/web/browser");

try {
  const backend = await startBackend(settingsOf(process.env), pageFolder);
  // A fault that nobody caught costs what it was part of, not every meeting.
  process.on("uncaughtException", (error) => console.error("Unexpected:", error));
  console.log(`Vimo is ready at ${backend.url}`);
  const end = () => void backend.close().finally(() => process.exit(0));
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, end);
  process.once("disconnect", end); // whoever started it is gone
} catch (error) {
  console.error(error instanceof WrongSetting ? error.message : error);
  process.exit(1);
}
