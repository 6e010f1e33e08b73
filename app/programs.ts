// Programs of the system that the app runs.
import { hash } from "node:crypto";
import { accessSync, constants, existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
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

/**
 * The folder in which Chromium keeps its files for a platform, such as its user's session, which no other one gets. The
 * first that is opened has the folder that all had in earlier versions. A snap of Chromium can't write to hidden ones.
 */
export function profileFolder(dataFolder: string, platform: string) {
  const isSnap = chromium()?.startsWith("/snap/");
  const first = isSnap ? join(homedir(), "snap/chromium/common/Vimo") : join(dataFolder, "browser");
  const note = join(first, "platform");
  const owner = existsSync(note) ? readFileSync(note, "utf8") : "";
  if (!owner) {
    mkdirSync(first, { recursive: true, mode: 0o700 });
    writeFileSync(note, platform);
  }
  return !owner || owner === platform ? first : `${first}-${hash("sha256", platform).slice(0, 16)}`;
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
