import { join } from "node:path";
import { startBackend } from "./server.ts";
import { settingsOf, WrongSetting } from "./settings.ts";

const pageFolder = join(import.meta.dirname, "../dist/web/browser");

let backend: Awaited<ReturnType<typeof startBackend>> | undefined;
const end = () => void Promise.resolve(backend?.close()).finally(() => process.exit(0));
for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, end);
process.once("disconnect", end); // whoever started it is gone
process.on("message", () => process.send?.(backend?.hasGuests() ?? false)); // whoever started it asks before its end

try {
  const settings = settingsOf(process.env);
  if (!settings.VIMO_PORT && settings.VIMO_PUBLIC_URL)
    throw new WrongSetting("VIMO_PORT=0 takes any free port, and VIMO_PUBLIC_URL would lead past it. Choose one");
  backend = await startBackend(settings, pageFolder);
  // A fault that nobody caught ends what it was part of, but not every meeting.
  process.on("uncaughtException", (error) => console.error("Unexpected:", error));
  for (const note of backend.notes) console.log(note);
  console.log(`Vimo is ready at ${backend.url}`);
} catch (error) {
  console.error(error instanceof WrongSetting ? error.message : error);
  process.exit(1);
}
