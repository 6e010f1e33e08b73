// The desktop app: one instance, its start-up steps in order, and a clean end.
import { existsSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { answerCall, type BridgeHandlers } from "./bridge.ts";
import { messageBox, openExternal } from "./desktop.ts";
import { GoogleSignIn } from "./google-sign-in.ts";
import { Log } from "./log.ts";
import { profileFolder } from "./programs.ts";
import { RecordingFiles } from "./recording-files.ts";
import { RecordingsLibrary } from "./recordings-library.ts";
import { RtmpPush } from "./rtmp-push.ts";
import { onThisMachine, readConfiguration } from "./services/app-configuration.ts";
import { AutoUpdater } from "./services/auto-updater.ts";
import { Keystore } from "./services/keystore.ts";
import { serveMedia } from "./services/media-protocol.ts";
import { pageFiles } from "./services/page-files.ts";
import { RecordingsStore } from "./services/recordings-store.ts";
import { acquireInstance, startAgainCode } from "./single-instance.ts";
import { ChromiumShell } from "./webshell/chromium/chromium-shell.ts";
import { ownPage } from "./webshell/web-shell.ts";
import { Windows, type WindowWork } from "./windows.ts";

const configuration = readConfiguration();
const { dataFolder, logFolder } = configuration;
const log = new Log(logFolder);
const day = 24 * 60 * 60_000;
const sessionMarker = join(logFolder, "running");
process.on("uncaughtException", (error) => log.error("Unexpected:", error));

const { lock, profile } = await becomeInstance();

let store: Promise<RecordingsStore> | undefined;
let isQuitting = false;
let startsAgain = false;
const keystore = new Keystore(dataFolder);
const pages = pageFiles(configuration.pageFolder, configuration.backend);
const shell = new ChromiumShell(
  {
    bridgeValues: {
      desktopRestUrl: configuration.backend,
      canSignInWithGoogle: configuration.googleClientId !== "",
    },
    answerCall: (window, name, values) => answerCall(handlers, window, name, values),
    servePage: (request) => pages.fetch(request),
    serveMedia: async (path, range) => {
      try {
        return await serveMedia(await openStore(), path, range);
      } catch (error) {
        log.error("[MediaProtocol] failed to serve", `vimo-media://${path}`, error);
        return new Response("Error", { status: 500 });
      }
    },
    openExternal: (url) => void openExternal(url).catch((error: unknown) => log.warn("Opening an address:", error)),
    pageLeft: (window) => windows.pageLeft(window),
    crashed: () => windows.restore(),
    log: log.write,
    ...(configuration.diagnostics && { pageLog: log.page }),
  },
  {
    profile,
    headless: configuration.headless,
    extraFlags: configuration.browserFlags,
    hidesBrowser: configuration.mode === "production",
  },
);

const recordingFiles = new RecordingFiles(configuration.recordingsFolder, openStore, log);
const library = new RecordingsLibrary(configuration.recordingsFolder, openStore, recordingFiles, shell, log);
const rtmp = new RtmpPush(log);
const google = new GoogleSignIn(configuration.googleClientId, openExternal);
const updater = new AutoUpdater({ ...configuration.updates, downloadFolder: join(dataFolder, "updates") }, (state) =>
  windows.tellDashboard("updateState", state),
);
const work: WindowWork = {
  isBusy: (window) => recordingFiles.isBusy(window),
  release: (window, quitting) => {
    rtmp.stop(window);
    return recordingFiles.release(window, quitting);
  },
};
const windows = new Windows(shell, work, log, () => void quit());

/** Id by which a page chooses its own window. */
const ownWindow = "window:own";

const handlers: BridgeHandlers = {
  ...recordingFiles.calls,
  ...library.calls,
  ...rtmp.calls,
  ...google.calls,
  ...updater.calls,
  openRoomWindow: async (_, handoff) => {
    await windows.openRoom(handoff);
    return true;
  },
  closeRoomWindow: (window) => windows.closeRoom(window),
  closeDashboard: (window) => windows.closeDashboard(window),
  askBeforeClosing: (window, isWanted) => windows.askBeforeClosing(window, isWanted),
  getAppVersion: () => configuration.version,
  showNotification: (window, notification) => {
    shell.notify(window, notification);
    return true;
  },
  sealSecret: (_, text) => keystore.seal(text),
  unsealSecret: (_, sealed) => keystore.unseal(sealed),
  listCaptureSources: () => shell.listCaptureSources(),
  chooseCaptureSource: (window, id) => {
    shell.chooseCapture(window, id === ownWindow ? ownPage : id);
    return true;
  },
  getRecordingSource: async (window) => {
    shell.chooseCapture(window, ownPage);
    const name = (await window.title()) || "Vimo meeting";
    return { id: ownWindow, videoSourceId: ownWindow, audioSourceId: ownWindow, name, type: "window", thumbnail: "" };
  },
  installUpdate: () => {
    if (recordingFiles.isWriting) throw new Error("Wait until your recording is saved.");
    if (windows.hasEvents) throw new Error("Leave your event first.");
    if (windows.hasPageWindows) throw new Error("Close Vimo's other windows first.");
    if (updater.isReady) void quit({ restart: true });
    return updater.isReady;
  },
};

log.info(`Vimo ${configuration.version} starts (${configuration.mode}).`);
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => void quit());

await step("old logs", () => log.prune());
await step("previous session", () => {
  if (existsSync(sessionMarker)) log.warn("The previous session did not end cleanly.");
  writeFileSync(sessionMarker, String(process.pid));
});
void step("recordings", openLibrary); // the user may have to unlock a keyring first, which is no reason to show nothing
const failure = await step("dashboard window", () => windows.showDashboard());
if (failure) await giveUp(failure);
void step("interrupted recordings", () => recordingFiles.repair());
const checkForUpdates = () => updater.check({ isAsked: false });
await step("updates", checkForUpdates);
setInterval(() => void checkForUpdates(), day); // the app may stay open for weeks

async function becomeInstance() {
  try {
    mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
    const { platform } = configuration;
    const instance = await acquireInstance(dataFolder, platform, secondStart);
    if (typeof instance !== "string") return { lock: instance, profile: profileFolder(dataFolder, platform) };
    const isOther = instance !== "" && instance !== platform;
    const place = instance === onThisMachine ? "this computer" : instance;
    console.log(`Vimo is already open${isOther ? ` for ${place}. Close it first, then run this again` : ""}.`);
    process.exit(0);
  } catch (error) {
    log.error("Start:", error);
    await messageBox(`Vimo could not start. ${errorOf(error).message}`);
    process.exit(1);
  }
}

function secondStart() {
  log.info("A second start:", isQuitting ? "Vimo opens again when it has quit." : "the dashboard comes forward.");
  startsAgain = isQuitting;
  windows.showDashboard().catch((error: unknown) => log.error("Dashboard:", error));
}

/** Runs a step of the start. One that fails is logged, and the start goes on. */
async function step(name: string, run: () => unknown) {
  const startedAt = performance.now();
  try {
    await run();
    log.info(`Start: ${name} (${Math.round(performance.now() - startedAt)} ms)`);
    return null;
  } catch (error) {
    log.error(`Start: ${name} failed:`, error);
    return errorOf(error);
  }
}

async function giveUp({ message }: Error) {
  if (isQuitting) return; // the user was quicker
  await messageBox(`Vimo could not open its window. ${message}\nThe log tells more: ${logFolder}`);
  await quit({ code: 1 });
}

function errorOf(error: unknown) {
  return error instanceof Error ? error : new Error(String(error));
}

/** Opens the library once. After a failure, such as a locked keyring, the next caller tries again. */
function openStore() {
  store ??= RecordingsStore.open(join(dataFolder, "recordings"), keystore).catch((error: unknown) => {
    store = undefined;
    throw error;
  });
  return store;
}

async function openLibrary() {
  if ((await openStore()).isLost)
    void messageBox(
      "The names, pictures and captions of your recordings can't be read any more, as after a new keyring. The videos are still there.",
    );
}

async function quit({ restart = false, code = 0 } = {}) {
  if (isQuitting) return;
  isQuitting = true;
  log.info("Vimo quits.");
  await windows.closeAll().catch((error: unknown) => log.error("Closing windows:", error));
  await shell.quit().catch((error: unknown) => log.error("Closing the browser:", error));
  await rtmp.end();
  const failure = await updater.install().then(
    () => null,
    (error: unknown) => {
      log.error("Installing the update:", error);
      return errorOf(error);
    },
  );
  if (failure) await messageBox(`The update could not be installed. ${failure.message}`);
  lock.close(); // a second start waits until then
  rmSync(sessionMarker, { force: true });
  process.exit(startsAgain || restart ? startAgainCode : code);
}
