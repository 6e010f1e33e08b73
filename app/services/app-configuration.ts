// Everything that the environment, the build and the user's folders decide.
import { accessSync, constants, existsSync, readFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";
import type { UpdateSettings } from "./auto-updater.ts";

export type RunMode = "production" | "development";

export interface AppConfiguration {
  version: string;
  mode: RunMode;
  /** The program's own folder: profile, library, logs. */
  dataFolder: string;
  logFolder: string;
  recordingsFolder: string;
  pageFolder: string;
  /** Address of the platform. */
  backend: string;
  /** The platform's name: its address, or `onThisMachine`. */
  platform: string;
  headless: boolean;
  /** Whether pages' console output goes to a log of its own. */
  diagnostics: boolean;
  browserFlags: string[];
  googleClientId: string;
  updates: Pick<UpdateSettings, "version" | "releases" | "releaseKey" | "programFolder">;
}

/** The flag with which the program is started for the platform on this machine. */
export const localPlatform = "--local";
/** The name of that platform, which has several addresses. */
export const onThisMachine = "local";

const root = join(import.meta.dirname, "..", "..");

export function readConfiguration(env = process.env, flags = process.argv): AppConfiguration {
  const { version } = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as { version: string };
  const dataFolder = resolve(env.VIMO_APP_DATA || join(userConfigFolder(env), "Vimo"));
  const backend = (env.VIMO_BACKEND || "http://127.0.0.1:4280").replace(/\/+$/, "");
  return {
    version,
    mode: env.VIMO_ELECTRON_MODE === "development" ? "development" : "production",
    dataFolder,
    logFolder: join(dataFolder, "logs"),
    recordingsFolder: join(videosFolder(env), "Vimo Recordings"),
    pageFolder: join(root, "dist", "web", "browser"),
    backend,
    platform: flags.includes(localPlatform) ? onThisMachine : new URL(backend).origin,
    headless: env.VIMO_HEADLESS === "1",
    diagnostics: env.VIMO_DIAG === "1",
    browserFlags: [
      ...(env.VIMO_WGC === "1" ? ["--enable-features=AllowWgcScreenCapturer,AllowWgcWindowCapturer"] : []),
      ...(env.VIMO_BROWSER_FLAGS?.split(" ").filter(Boolean) ?? []),
    ],
    googleClientId: env.VIMO_GOOGLE_CLIENT_ID ?? "",
    updates: {
      version,
      releases: isReplaceable(root) ? (env.VIMO_RELEASES ?? "") : "",
      releaseKey: env.VIMO_RELEASE_KEY ?? "",
      programFolder: root,
    },
  };
}

/** Whether an update may replace the program's folder. Windows can't while it runs, and a checkout stays. */
function isReplaceable(folder: string) {
  try {
    for (const changed of [folder, dirname(folder)]) accessSync(changed, constants.W_OK);
    return !existsSync(join(folder, ".git")) && process.platform !== "win32";
  } catch {
    return false;
  }
}

function userConfigFolder(env: NodeJS.ProcessEnv) {
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return env.XDG_CONFIG_HOME || join(homedir(), ".config");
}

/** The user's Videos folder, or Downloads if there is none. */
function videosFolder(env: NodeJS.ProcessEnv) {
  const named = env.XDG_VIDEOS_DIR || userFolder("XDG_VIDEOS_DIR", env);
  const candidates = [named, join(homedir(), "Videos"), join(homedir(), "Movies")];
  return candidates.find((folder) => folder && existsSync(folder)) || join(homedir(), "Downloads");
}

function userFolder(name: string, env: NodeJS.ProcessEnv) {
  try {
    const text = readFileSync(join(userConfigFolder(env), "user-dirs.dirs"), "utf8");
    return new RegExp(`^${name}="(.+)"`, "m").exec(text)?.[1]?.replace("$HOME", homedir());
  } catch {
    return undefined;
  }
}
