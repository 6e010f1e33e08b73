// Programs of the system that the shell runs.
import { accessSync, constants } from "node:fs";
import { delimiter, isAbsolute, join } from "node:path";

/** The full path of the first program that is there. */
export function findProgram(...names: (string | undefined)[]) {
  for (const name of names) {
    if (!name) continue;
    const paths = isAbsolute(name) ? [name] : (process.env.PATH ?? "").split(delimiter).map((dir) => join(dir, name));
    const found = paths.find(isProgram);
    if (found) return found;
  }
  return undefined;
}

export const findFfmpeg = () => findProgram(process.env.FFMPEG_BIN, "ffmpeg");

const macChrome = "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome";

export function findChromium() {
  const found = findProgram(process.env.CHROME_BIN, "chromium", "chromium-browser", "google-chrome", macChrome);
  if (!found) throw new Error("Vimo needs Chromium. Install it, or name it in CHROME_BIN.");
  return found;
}

/** Pages of Chromium's toolbar, which Vimo's windows don't show. They cost each start 3 s of processor and 500 MB. */
export const toolbarPages = ["WebUIOmniboxPopup", "WebUIOmniboxAimPopup", "WebUIOmniboxFullPopup"];

function isProgram(path: string) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
