import { join } from "node:path";
import { startBackend } from "./server.ts";
import { settingsOf, WrongSetting } from "./settings.ts";

const pageFolder = join(import.meta.dirname, "../dist/web/browser");

let backend: Awaited<ReturnType<typeof startBackend>> | undefined;
let ending: Promise<void> | undefined;
/** Ends once, as a service manager tells each process by itself, and whoever started this one tells it, too. */
const end = () => void (ending ??= Promise.resolve(backend?.close()).finally(() => process.exit(0)));
for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, end);
process.on("disconnect", end); // whoever started it is gone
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
