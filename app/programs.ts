// Programs of the system that the app runs.
import { accessSync, constants, readFileSync } from "node:fs";
import { homedir } from "node:os";
import { delimiter, isAbsolute, join } from "node:path";

/** The full path of the first program that is installed. */
export function findProgram(...names: (string | undefined)[]) {
  for (const name of names) {
    if (!name) continue;
    const paths = isAbsolute(name) ? [name] : (process.env.PATH ?? "").split(delimiter).map((dir) => join(dir, name));
    const found = paths.find(isProgram);
    if (found) return found;
  }
  return undefined;
}

type Places = Partial<Record<NodeJS.Platform, string[]>>;
const programs = JSON.parse(readFileSync(join(import.meta.dirname, "programs.json"), "utf8")) as {
  chromium: Places;
  ffmpeg: Places;
};

/** The paths at which this system has a program. */
const placesOf = (places: Places) =>
  (places[process.platform] ?? places.linux ?? []).map((place) =>
    place.replace(/%(.+?)%/g, (_, name: string) => process.env[name] ?? ""),
  );

export const findFfmpeg = () => findProgram(process.env.FFMPEG_BIN, ...placesOf(programs.ffmpeg));

const chromium = () => findProgram(process.env.CHROME_BIN, ...placesOf(programs.chromium));

export function findChromium() {
  const found = chromium();
  if (!found) throw new Error("Vimo needs Google Chrome or Chromium. Install one, or name it in CHROME_BIN.");
  return found;
}

/** The folder in which Chromium keeps its files for the app. A snap of it can't write to hidden folders. */
export const profileFolder = (dataFolder: string) =>
  chromium()?.startsWith("/snap/") ? join(homedir(), "snap/chromium/common/Vimo") : join(dataFolder, "browser");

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
